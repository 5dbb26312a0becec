-- include: racing laptable placings
-- The classification of a game that has ended.
local rows, places = {}, {}

local columns = {
    { title = "results.place", x = 58, align = "right", field = "position" },
    { title = "race.driver", x = 72, draw = placings.drawDriver },
    { title = "race.team", x = 220, draw = placings.drawTeam },
    { title = "results.time", x = 474, align = "right", draw = function(...) placings.drawTime(rows[1], ...) end },
}

local function readResults() rows, places = pause.arcade_results(), racing.places() end

local function isHome(place) return place and rows[place].finished end

local function tellPlaces()
    local track = game.trackinfo(game.track()).trackname
    if #places == 1 and not isHome(places[1]) then return style.tr("results.help.out", track) end
    if #places == 1 then return style.tr("results.help", places[1], #rows, track) end
    local texts = {}
    for player, place in ipairs(places) do
        texts[player] = style.tr(isHome(place) and "results.player" or "results.player.out", player, place)
    end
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
        print("results: " .. #rows .. " rows" .. (#places > 1 and ", " .. tellPlaces() or ""))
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
