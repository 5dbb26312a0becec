-- include: setup
-- The choices before a race of the kind that `game.gamemode()` answers.

local start = menu.action("race.start", function() setup.start(game.gamemode()) end)

-- For each kind the key of its title, and its rows.
local kinds = {
    [game.mode_custom_race_1p] = {
        title = "main.quick",
        start, setup.team, setup.driver, setup.track, setup.laps, setup.weather, setup.difficulty, setup.gearbox,
    },
    [game.mode_arcade_1p] = { title = "main.arcade", start, setup.team, setup.driver, setup.track, setup.difficulty },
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
