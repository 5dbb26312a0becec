-- include: card setup
-- The main menu.

local isCareerSaved, isSeasonUnsaved = menu.stored("career is saved"), menu.stored("season unsaved")

-- Asks first if a career or a season would be lost that is neither saved nor over.
local function quit()
    local function go() menu.finish(game.mode_none) end
    if game.career_mode() and not isCareerSaved() then
        menu.ask("main.quit.career", go)
    elseif isSeasonUnsaved() then
        menu.ask("main.quit.season", go)
    else
        go()
    end
end

-- An entry has the key of its text, and either leads to a `node`, which finds its `kind` in `game.gamemode()`, or has
-- something to `run`. In their order: quick race, arcade, race weekend, season, career, time attack, two players, test
-- drive, online, demonstration, options, profile, credits, quit.
local entries = {
    { key = "main.quick", node = "race", kind = game.mode_custom_race_1p },
    { key = "main.arcade", node = "race", kind = game.mode_arcade_1p },
    { key = "main.weekend", node = "race", kind = game.mode_raceweekend },
    { key = "main.season", node = "season" },
    { key = "main.career", run = function() menu.finish(game.mode_career_load) end },
    { key = "main.attack", node = "timeatt" },
    { key = "main.players", node = "players" },
    { key = "main.testdrive", node = "race", kind = game.mode_testdrive },
    { key = "main.online", run = function() menu.finish(game.mode_net_simulation) end },
    { key = "main.demo", run = function() setup.start(game.mode_demonstration) end },
    { key = "main.options", node = "options" },
    { key = "main.profile", run = function() graph.push("card") end },
    { key = "main.credits", node = "credits" },
    { key = "main.quit", run = quit },
}

for _, entry in ipairs(entries) do
    function entry.choose()
        globalDataStore.addString("main entry", entry.key)
        game.gamemode(entry.kind or game.mode_none)
        if entry.node then menu.go(entry.node) else entry.run() end
    end
end

-- When the program has just started, the cursor stands on what the loaded profile can go on with.
local function firstEntry()
    local chosen = globalDataStore.getString("main entry") or ""
    if chosen ~= "" then return chosen end
    local hasSeason = next(card.saved("season")) or next(card.saved("arcade"))
    return next(card.saved("career")) and "main.career" or hasSeason and "main.season"
end

-- Starts the save that the card's screens have loaded.
local function startLoadedGame()
    if not graph.is_top() or graph.transition() then return end
    if game.reloadgamemode() ~= 0 then
        card.start()
    elseif menu.awaitsLoadedGame() then
        menu.awaitsLoadedGame(false)
        menu.stored("season loaded")(false)
        menu.tell("card.refused")
    end
end

menu.screen {
    node = "main",
    title = "main.title",
    back = function()
        globalDataStore.releaseString("main entry")
        menu.go("title", true)
    end,
    rows = entries,
    update = startLoadedGame,
    focus = function()
        if net.quit() then menu.tell("online.missing") end
        net.quit(false)
    end,
    first = function(entry) return entry.key == firstEntry() end,
    width = 184,
    studio = "wide",
    draw = setup.drawDriver,
}
