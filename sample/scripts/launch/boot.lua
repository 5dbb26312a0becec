-- The boot script: the menus, the game that is chosen in them, and the menus again, until the player quits.
print("Ashdene sample disc")
dofile("LaunchScripts/language.lub")
dofile("Frontend/Scripts/rules.lub")

local mainPicture = 4
local screensPoolBytes = 5 * 1024 * 1024

-- The graphs that are loaded between games. The first must show something.
local menuGraphs = { "main", "card", "career" }

-- Creates a new game, unless a save of this kind is waiting to be loaded.
local function createOrLoad(kind)
    if game.reloadgamemode() ~= kind then return j4exec.create_game(kind) end
    if game.haveBufferedReplay() then j4exec.load_replay(kind) else j4exec.load_game(kind) end
end

-- A demonstration opens with a walk along the grid. Each takes the next track, and then restores the player's choice.
local gridWalkFrames, gridWalkLeft = 400, 0
local playersTrack, shownTrack = 1, 0

local function prepareDemonstration()
    playersTrack = game.track()
    shownTrack = shownTrack % game.trackinfo() + 1
    game.track(shownTrack)
end

local function createDemonstration(kind)
    j4exec.create_game(kind)
    game.start_GridWalk()
    gridWalkLeft = gridWalkFrames
end

local function updateDemonstration()
    if gridWalkLeft == 0 then game.stop_GridWalk() end
    gridWalkLeft = gridWalkLeft - 1
    return j4exec.UpdateLocalGame()
end

-- What differs from one kind of game to the next:
--   graphs   the graphs that are loaded over the race, of which the first is activated
--   node     where that graph opens, if not at its first node
--   prepare  runs before the options are set
--   create   makes the game, once the options are set
--   update   steps the game, and returns false when it has ended
--   finish   runs before the game is shut down
--   back     returns the graph and the node at which the menus open afterwards
local usual = {
    graphs = { "pause" },
    prepare = function() end,
    create = createOrLoad,
    update = j4exec.UpdateLocalGame,
    finish = function() end,
    back = function() return "main", "main" end,
}

local function createWeekend(kind)
    createOrLoad(kind)
    game.start_Pitcrew()
end

local function createSeasonRound(kind)
    if game.track() == 1 and game.reloadgamemode() ~= kind then j4exec.initialise_season_tracking_2004() end
    j4exec.set_grid_with_last_race_order()
    createWeekend(kind)
end

local function toSeason() return "main", "season" end
local function toHub() return "career", "hub" end

-- An event of the career overwrites the player's choices for his other games, and restores them afterwards.
local borrowedChoices = { game.playerdriver, game.playerteam, game.track, game.lapcount, game.climate }
local borrowed = {}

local function borrowing(enter)
    return function()
        for i, access in ipairs(borrowedChoices) do borrowed[i] = access() end
        enter()
    end
end

local function givingBack(finish)
    return function()
        finish()
        for i, access in ipairs(borrowedChoices) do access(borrowed[i]) end
        game.playercount(1)
    end
end

local enterCareerWeekend, finishCareerWeekend = borrowing(rules.enterWeekend), givingBack(rules.finishWeekend)

local testDay = {
    prepare = borrowing(rules.enterTest),
    finish = givingBack(function() rules.finishTest(true) end),
    back = toHub,
}

-- A script that runs this one may have named a file of options in `timeAttackOptions`.
local timeAttack = {
    create = function(kind)
        if timeAttackOptions then j4exec.set_options_from_xml(timeAttackOptions) end
        j4exec.create_game(kind)
    end,
    finish = function() j4exec.send_timeattack_results_to_profile() end,
    back = function() return "main", "timeatt" end,
}

-- The lobby says in `net.initmode` whether the player has started the session. After the game `net.quit` says whether
-- the connection was lost.
local function onlineGame(graph, node, host, join)
    return {
        graphs = { graph },
        node = node,
        create = function() if net.initmode() == net.creator then host() else join() end end,
        update = j4exec.UpdateNetworkGame,
        back = function() return "online", net.quit() and "logon" or "sessions" end,
    }
end

-- A screen asks for this with a career weekend of no players, and waits until the kind of game is reset.
local function simulateWeekendIfAsked()
    if game.gamemode() ~= game.mode_raceweekend_career or game.playercount() > 0 then return end
    enterCareerWeekend()
    j4exec.set_options_from_fe()
    j4exec.fake_raceweekend_career()
    finishCareerWeekend()
    game.gamemode(game.mode_none)
end

local kinds = {
    [game.mode_arcade_1p_season] = { back = toSeason },
    [game.mode_raceweekend] = { graphs = { "weekend" }, create = createWeekend },
    [game.mode_raceweekend_season] = { graphs = { "weekend" }, create = createSeasonRound, back = toSeason },
    [game.mode_raceweekend_career] = {
        graphs = { "weekend" },
        prepare = enterCareerWeekend,
        create = createWeekend,
        finish = finishCareerWeekend,
        back = toHub,
    },
    [game.mode_career_timeattack_singlelapturns] = testDay,
    [game.mode_career_timeattack_multilapturn] = testDay,
    [game.mode_timeattack] = timeAttack,
    [game.mode_timeattack_multip] = timeAttack,
    [game.mode_net_simulation] = onlineGame("online", "grid", j4exec.create_simulationnet, j4exec.join_simulationnet),
    [game.mode_net_timeattack] = onlineGame("pause", "idle", j4exec.create_timeattacknet, j4exec.join_timeattacknet),
    [game.mode_testdrive] = { graphs = { "weekend" } },
    [game.mode_demonstration] = {
        prepare = prepareDemonstration,
        create = createDemonstration,
        update = updateDemonstration,
        finish = function() game.track(playersTrack) end,
        back = function() return "main", game.IsDemoEnd() and "title" or "main" end,
    },
}

local function loadGraphs(names)
    for _, name in ipairs(names) do j4frontend.load("Frontend/Graphs/" .. name .. ".grf") end
end

local function deleteGraphs(names)
    for _, name in ipairs(names) do j4frontend.delete(name) end
end

local function setFirstChoices()
    dofile("LaunchScripts/season.lub")
    local driver, team = game.grid(1)
    game.playerdriver(driver)
    game.playerteam(team)
    game.playercount(1)
    game.lapcount(3)
    game.climate(game.sunny)
end

-- Loads the profile that was saved last. The loading picture is shown meanwhile.
local function loadLastProfile()
    local manager = memCardMgr
    local function finish()
        manager.executeInitialisedAction()
        manager.initActionCheckForCard()  -- waits for the action before it
    end
    manager.initActionRetrieveFiles()
    finish()
    local last = manager.preFetchedUCCFileTable(manager.P1profile)[1]
    if not last then return end
    manager.initActionLoadUCC(0, manager.P1profile, last[2])
    finish()
end

-- Runs a graph until it ends. Returns false if it has shown nothing.
local function showGraph(graph, node)
    game.gamemode(game.mode_none)
    j4frontend.activate(graph, node)
    local frames = 0
    while j4frontend.frame(true) do
        j4frontend.end_frame()
        simulateWeekendIfAsked()
        frames = frames + 1
    end
    if frames <= 1 then return false end

    -- The career's own mode starts no game, and leaving the career doesn't end the program.
    if game.gamemode() == game.mode_career_load then return showGraph("career", "start") end
    if game.gamemode() == game.mode_none and graph == "career" then return showGraph("main", "main") end
    return true
end

-- Returns false if there is no online module; because of `net.quit` the main menu then says so.
local function goOnline()
    j4frontend.load_online()
    j4exec.SetClientName(game.playername())
    net.quit(j4exec.InitialiseGAS() == 0)
    return not net.quit()
end

local function goOffline()
    j4exec.ShutdownGAS()
    j4frontend.unload_online()
end

-- Screens see the online module only if it was loaded before all their graphs, so "online" takes the place of the
-- others. The main menu asks for "online" with an online kind of game; "online" asks for the main menu with none.
local function showMenus(graph, node)
    local isOnline = graph == "online"
    local graphs = isOnline and { "online" } or menuGraphs
    loadGraphs(graphs)
    j4exec.Stop_Loading()
    local hasShown = showGraph(graph, node)
    deleteGraphs(graphs)

    if isOnline and game.gamemode() == game.mode_none then
        goOffline()
        return showMenus("main", "main")
    elseif not isOnline and game.gamemode() == game.mode_net_simulation then
        if goOnline() then return showMenus("online", "logon") end
        return showMenus("main", "main")
    end
    return hasShown
end

-- Takes the loading picture away, if one is shown. Returns false if the menus have shown nothing.
local function runMenus(graph, node)
    for number = 1, game.teaminfo() do
        local name = game.teaminfo(number).name
        j4frontend.load_car("cars/" .. name .. "/" .. name)
    end
    local hasShown = showMenus(graph, node)
    j4frontend.unload_cars()
    return hasShown
end

-- The engine prefers a player's pad to his wheel, and the keyboard is a pad that is always there. So a wheel, if there
-- is one, takes the pad's place. On a split screen that leaves the pad to the second player.
local function handOutWheel(kind)
    if kind == game.mode_demonstration then return end
    local isSplit = kind == game.mode_arcade_2p or kind == game.mode_arcade_2p_duel or kind == game.mode_custom_race_2p
    for player = 1, isSplit and 1 or game.playercount() do
        game.controllerport(player, "wheel(0/0)")
    end
end

-- Runs until both the race and the graph over it have ended: the graph still shows the results.
local function runGame(kind, how)
    how.prepare()
    j4exec.Start_Loading()
    j4exec.set_options_from_fe()
    how.create(kind)
    handOutWheel(kind)
    loadGraphs(how.graphs)
    j4frontend.activate(how.graphs[1], how.node)
    j4exec.Stop_Loading()

    repeat
        j4exec.MainLoopStart()
        local racing = how.update()
        local showing = j4frontend.frame(false)
        j4exec.MainLoopEnd()
    until not (racing or showing)

    deleteGraphs(how.graphs)
    how.finish(kind)
    j4exec.ShutDownGame()
end

j4exec.realloc_lua_heap(screensPoolBytes)
j4frontend.supercontroller(true)
j4exec.Start_Loading(mainPicture)
j4exec.load_persistant_data()
setFirstChoices()
loadLastProfile()

local graph, node = "main", "title"
while true do
    if not runMenus(graph, node) then
        print("The graph \"" .. graph .. "\" shows nothing")
        return
    end
    local kind = game.gamemode()
    if kind == game.mode_none then return end

    local how = setmetatable(kinds[kind] or {}, { __index = usual })
    runGame(kind, how)
    graph, node = how.back(kind)
end
