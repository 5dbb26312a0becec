-- include: card setup seats
-- The choices before a time attack. Up to four players take turns at the first controller.
local storedCount = menu.stored("attack players", 1)

local function count(value)
    if not value then return storedCount() end
    storedCount(value)
    menu.refresh(true)
end

-- Tables and ghosts are kept by weather, so the weather can't be left to the forecast.
local function fixedWeather(value)
    if value then game.climate(value) end
    return game.climate() == game.forecast and game.sunny or game.climate()
end

local function start()
    game.climate(fixedWeather())
    seats.fillGrid(count(), 1, true)
    menu.finish(count() == 1 and game.mode_timeattack or game.mode_timeattack_multip)
end

local function rows()
    local list = {
        menu.with(menu.action("race.start", start), { help = "attack.start.help" }),
        menu.number("players.count", count, 1, 4),
    }
    for player = 1, count() do table.insert(list, seats.row(player, count())) end
    table.insert(list, setup.track)
    table.insert(list, menu.with(menu.choice("race.weather", fixedWeather, setup.fixedWeathers),
        { help = "attack.weather.help" }))
    table.insert(list, setup.gearbox)
    return list
end

local function offerToSave()
    if not menu.hasUnsavedTopTen() then return end
    menu.hasUnsavedTopTen(false)
    if memCardMgr.isProfileLoaded() then
        menu.offer("attack.ask.save", function() card.saveProfile() end)
    else
        menu.offer("attack.ask.profile", function() card.newProfile() end)
    end
end

local function drawCard()
    style.note("attack.rules", game.trackinfo(game.track()).street and "attack.about.street" or "attack.about")
    setup.drawTrack()
end

menu.screen {
    node = "timeatt",
    title = "main.attack",
    back = "main",
    studio = "high",
    rows = rows,
    enter = function() seats.giveEachHisOwn(count()) end,
    focus = offerToSave,
    update = seats.showCar,
    leave = seats.releaseCar,
    draw = drawCard,
}
