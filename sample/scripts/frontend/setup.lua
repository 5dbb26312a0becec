-- The choices that lead to a race, for all screens that offer them. They are kept in `game`.
setup = {}

local tr = style.tr
local startingPlace = 9

-- The season's teams as game.teaminfo answers them.
function setup.teams()
    local teams = {}
    for number = 1, game.teaminfo() do
        local team = game.teaminfo(number)
        if team.type == "current" then table.insert(teams, team) end
    end
    return teams
end

function setup.driverName(driver)
    local record = game.driverinfo(driver)
    return record.forename .. " " .. record.surname
end

function setup.countryName(country) return tr("country." .. country:lower()) end

-- The season's drivers in the order of their teams. With a place the first player starts from there.
function setup.fillGrid(place)
    local cars = {}
    local his
    for _, team in ipairs(setup.teams()) do
        for _, driver in ipairs { team.driver1, team.driver2 } do
            table.insert(cars, { driver, team.name })
            if driver == game.playerdriver() then his = #cars end
        end
    end
    if place and his then table.insert(cars, place, table.remove(cars, his)) end
    for slot, car in ipairs(cars) do game.grid(slot, car[1], car[2]) end
    game.entrantcount(#cars)
end

-- Leaves the menus for a game of one player in the whole field.
function setup.start(kind)
    game.playercount(1)
    setup.fillGrid(startingPlace)
    menu.finish(kind)
end

setup.team = menu.link("race.team", "team", function() return world.teams[game.playerteam()].name end)
setup.driver = menu.link("race.driver", "driver", function() return setup.driverName(game.playerdriver()) end)
setup.track = menu.link("race.track", "track", function() return game.trackinfo(game.track()).trackname end)
setup.laps = menu.number("race.laps", game.lapcount, 1, 50)
setup.weather = menu.choice("race.weather", game.climate, {
    game.sunny, "weather.sunny", game.overcast, "weather.overcast", game.lightrain, "weather.lightrain",
    game.heavyrain, "weather.heavyrain", game.forecast, "weather.forecast",
})
setup.levels = {
    game.learner, "level.learner", game.rookie, "level.rookie", game.semipro, "level.semipro",
    game.professional, "level.professional",
}
setup.difficulty = menu.choice("race.difficulty", game.difficulty, setup.levels)
setup.gearbox = menu.choice("race.gearbox", game.gearbox, {
    game.gearsautomatic, "gears.automatic", game.gearsmanual, "gears.manual",
})

-- Below the car: who drives it, for whom.
function setup.drawDriver()
    local x, y, width = style.sideLeft, style.bottom - 66, style.sideWidth
    local driver, team = game.playerdriver(), game.playerteam()
    style.panel(x, y, width, 64)
    style.cardHead(world.drivers[driver].country, game.driverinfo(driver).initname, world.teams[team].name,
        x + 10, y + 12, width - 16)
end

-- Below a list of up to ten rows: where the race is.
function setup.drawTrack()
    local x, y, width = style.left, style.bottom - 66, style.listWidth
    local track = game.trackinfo(game.track())
    style.panel(x, y, width, 64)
    style.cardHead(track.country, track.trackname, tr("track.round", game.track(), track.length), x + 10, y + 12,
        width - 16)
end
