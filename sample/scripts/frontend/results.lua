-- include: racing laptable placings
-- The classification of a game that has ended.
local rows, playersPlace

local columns = {
    { title = "results.place", x = 58, align = "right", field = "position" },
    { title = "race.driver", x = 72, draw = placings.drawDriver },
    { title = "race.team", x = 220, draw = placings.drawTeam },
    { title = "results.time", x = 474, align = "right", draw = function(...) placings.drawTime(rows[1], ...) end },
}

local page = {
    node = "results",
    title = "results.title",
    overRace = true,
    help = function() return style.tr("results.help", playersPlace, #rows, game.trackinfo(game.track()).trackname) end,
    prompts = { "cross", "pause.continue" },
    enter = function() rows, playersPlace = pause.arcade_results(), pause.player_position(1) end,
    focus = function() print("results: " .. #rows .. " rows") end,
    press = function(button)
        if button == "cross" or button == "start" or button == "triangle" then
            sfx.play(sfx.accept)
            menu.finish()
        end
        return true
    end,
    draw = function() style.table(columns, rows, playersPlace) end,
}

if racing.isTestDrive() then
    menu.with(page, {
        title = "testdrive.laps",
        help = "testdrive.laps.help",
        enter = function() rows = pause.testdrive_lap_times() end,
        draw = function() laptable.draw(rows) end,
    })
end

menu.screen(page)
