-- include: racing laptable placings
-- The classification of a game that has ended.
local rows, places, players  -- who has which place

local columns = {
    { title = "results.place", x = 58, align = "right", field = "position" },
    { title = "race.driver", x = 72, draw = placings.drawDriver },
    { title = "race.team", x = 220, draw = placings.drawTeam },
    { title = "results.time", x = 474, align = "right", draw = function(...) placings.drawTime(rows[1], ...) end },
}

local function readResults()
    rows, places, players = pause.arcade_results(), {}, {}
    for player = 1, math.max(game.playercount(), 1) do
        local place = pause.player_position(player)
        if place then
            table.insert(places, place)
            table.insert(players, player)
        end
    end
end

local function tellPlaces()
    local track = game.trackinfo(game.track()).trackname
    if game.playercount() <= 1 and not rows[places[1]].finished then return style.tr("results.help.out", track) end
    if game.playercount() <= 1 then return style.tr("results.help", places[1], #rows, track) end
    local texts = {}
    for i, place in ipairs(places) do texts[i] = style.tr("results.player", players[i], place) end
    return table.concat(texts, "    ")
end

local page = {
    node = "results",
    title = "results.title",
    overRace = true,
    help = tellPlaces,
    prompts = function() return racing.takesPress() and { "cross", "pause.continue" } or {} end,
    enter = readResults,
    focus = function()
        racing.awaitNewPress()
        print("results: " .. #rows .. " rows")
    end,
    press = function(button)
        if racing.takesPress() and (button == "cross" or button == "start" or button == "triangle") then
            sfx.play(sfx.accept)
            menu.finish()
        end
        return true
    end,
    draw = function() style.table(columns, rows, unpack(places)) end,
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
