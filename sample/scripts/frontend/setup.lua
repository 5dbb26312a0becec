-- The choices that lead to a race, for all screens that offer them. They are kept in `game`.
setup = {}

local tr = style.tr
local startingPlace = 9

-- The button that asks for a pit stop, for each layout of the pedals.
setup.pitButtons = { "l2", "l2", "l3" }

-- The season's teams as game.teaminfo returns them.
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

-- The season's drivers with their teams, in the order of the teams.
function setup.cars()
    local cars = {}
    for _, team in ipairs(setup.teams()) do
        table.insert(cars, { driver = team.driver1, team = team.name })
        table.insert(cars, { driver = team.driver2, team = team.name })
    end
    return cars
end

-- With a `place` the player starts from there, or the players with these `drivers` from there on. If they `areAlone`,
-- no other cars take part.
function setup.fillGrid(place, drivers, areAlone)
    local cars, theirs = setup.cars(), {}
    for _, driver in ipairs(place and (drivers or { game.playerdriver() }) or {}) do
        for number, car in ipairs(cars) do
            if car.driver == driver then table.insert(theirs, table.remove(cars, number)) end
        end
    end
    if areAlone then cars, place = {}, 1 end
    for number, car in ipairs(theirs) do table.insert(cars, place + number - 1, car) end
    for slot, car in ipairs(cars) do game.grid(slot, car.driver, car.team) end
    game.entrantcount(#cars)
end

-- Leaves the menus for a game of one player in the whole field.
function setup.start(kind)
    game.playercount(1)
    setup.fillGrid(startingPlace)
    menu.finish(kind)
end

-- The text of a value that menu.choice offers.
function setup.nameIn(choices, value)
    for i = 1, #choices, 2 do
        if choices[i] == value then return tr(choices[i + 1]) end
    end
    return "-"
end

setup.team = menu.link("race.team", "team", function() return world.teams[game.playerteam()].name end)
setup.driver = menu.link("race.driver", "driver", function() return setup.driverName(game.playerdriver()) end)
setup.track = menu.link("race.track", "track", function() return game.trackinfo(game.track()).trackname end)
setup.laps = menu.number("race.laps", game.lapcount, 1, 50)
setup.fixedWeathers = {
    game.sunny, "weather.sunny", game.overcast, "weather.overcast", game.lightrain, "weather.lightrain",
    game.heavyrain, "weather.heavyrain",
}
local weathers = { unpack(setup.fixedWeathers) }
table.insert(weathers, game.forecast)
table.insert(weathers, "weather.forecast")
setup.weather = menu.choice("race.weather", game.climate, weathers)
function setup.weatherName(weather) return setup.nameIn(weathers, weather) end
setup.weekendWeather = menu.with(menu.choice("race.weather", game.climate, weathers), { help = "race.weather.weekend" })
setup.levels = {
    game.learner, "level.learner", game.rookie, "level.rookie", game.semipro, "level.semipro",
    game.professional, "level.professional",
}

-- The race's distance in percent. Each level of difficulty has its own.
function setup.percent(value)
    if value then game.racedistance(game.difficulty(), value / 100) end
    return math.floor(game.racedistance(game.difficulty()) * 100 + 0.5)
end

-- The chosen distance stays when the level changes.
setup.difficulty = menu.choice("race.difficulty", function(level)
    if not level then return game.difficulty() end
    local percent = setup.percent()
    game.difficulty(level)
    setup.percent(percent)
end, setup.levels)
setup.gearboxes = { game.gearsautomatic, "gears.automatic", game.gearsmanual, "gears.manual" }
setup.gearbox = menu.choice("race.gearbox", game.gearbox, setup.gearboxes)

-- The session with which the next weekend begins.
setup.firstSession = menu.stored("first session", raceweekend.session_practice_f1)

local distances = {}
for _, percent in ipairs { 10, 20, 50, 75, 100 } do
    table.insert(distances, percent)
    table.insert(distances, function() return percent .. " %" end)
end
setup.distance = menu.choice("race.distance", setup.percent, distances)

-- Switches the wear of fuel and tyres together: the rivals' pit stops are planned for cars that use both.
function setup.wear(value)
    if value ~= nil then
        game.fuelusage(game.difficulty(), value)
        game.tyrewear(game.difficulty(), value)
    end
    return game.fuelusage(game.difficulty())
end
setup.fuel = menu.toggle("options.fuel", setup.wear)

-- A card with the player's driver and team. Without a y it is at the bottom.
function setup.drawDriverAt(x, width, y)
    y = y or style.bottom - 66
    local driver, team = game.playerdriver(), game.playerteam()
    style.panel(x, y, width, 64)
    local isCareers = driver == career.cPlayerRefName
    local country = isCareers and careerplayer.playerNationality() or world.drivers[driver].country
    style.cardHead(country, game.driverinfo(driver).initname, world.teams[team].name, x + 10, y + 12, width - 16)
end

function setup.drawDriver() setup.drawDriverAt(style.sideLeft, style.sideWidth) end

-- A card that says where the race is, below a list of up to ten rows.
function setup.drawTrack(number)
    number = number or game.track()
    local x, y, width = style.left, style.bottom - 66, style.listWidth
    local track = game.trackinfo(number)
    style.panel(x, y, width, 64)
    style.cardHead(track.country, track.trackname, tr("track.round", number, track.length), x + 10, y + 12,
        width - 16)
end
