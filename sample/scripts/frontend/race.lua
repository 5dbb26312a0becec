-- include: setup
-- The choices before a race of the kind that `game.gamemode()` returns.

local start = menu.action("race.start", function() setup.start(game.gamemode()) end)
local firstSession = menu.choice("race.first", setup.firstSession, {
    raceweekend.session_practice_f1, "session.practice", raceweekend.session_qualifying, "session.qualifying",
    raceweekend.session_race, "session.race",
})

-- For each kind the key of its title, and its rows.
local kinds = {
    [game.mode_custom_race_1p] = {
        title = "main.quick",
        start, setup.team, setup.driver, setup.track, setup.laps, setup.weather, setup.difficulty, setup.gearbox,
    },
    [game.mode_arcade_1p] = {
        title = "main.arcade",
        menu.with(menu.with({}, start), { help = "race.start.arcade" }), setup.team, setup.driver, setup.track,
        setup.difficulty,
    },
    [game.mode_raceweekend] = {
        title = "main.weekend",
        menu.with(menu.with({}, start), { help = "race.start.weekend" }), firstSession, setup.team, setup.driver,
        setup.track, setup.weekendWeather, setup.difficulty, setup.distance, setup.fuel, setup.gearbox,
    },
    [game.mode_testdrive] = {
        title = "main.testdrive",
        menu.with(menu.with({}, start), { help = "race.start.testdrive" }), setup.team, setup.driver, setup.track,
        setup.weather, setup.difficulty, setup.gearbox,
    },
}

local page = { node = "race", back = "main" }

function page.enter()
    page.rows = kinds[game.gamemode()]
    page.title = page.rows.title
end

function page.draw()
    setup.drawTrack()
    setup.drawDriver()
end

menu.screen(page)
