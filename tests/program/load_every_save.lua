-- Loads all that is on the card, starts the games among it, and names what fails.
dofile("LaunchScripts/language.lub")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
j4exec.realloc_lua_heap(3 * 1024 * 1024)
j4frontend.load("Frontend/Graphs/weekend.grf")  -- set-ups are loaded into the garage of the screens
local manager, loaded = memCardMgr, 0

local function succeeds(init, ...)
    init(...)
    manager.executeInitialisedAction()
    while manager.queryActionHasFinished() == 0 do j4frontend.end_frame() end
    return manager.queryActionSucceeded() == 1
end

local function startWaitingGame()
    local kind = game.reloadgamemode()
    if kind == 0 or kind == game.mode_career_load then return end
    game.gamemode(kind)
    j4exec.set_options_from_fe()
    if game.haveBufferedReplay() then j4exec.load_replay(kind) else j4exec.load_game(kind) end
    for _ = 1, 100 do j4exec.UpdateLocalGame() end
    j4exec.ShutDownGame()
end

local function load(name, init, ...)
    if name == "" then return end
    if not succeeds(init, ...) then return print("does not load: " .. name) end
    startWaitingGame()
    loaded = loaded + 1
end

local games = {
    [manager.Sarcadeseason] = game.mode_arcade_1p_season,
    [manager.Sraceweekend] = game.mode_raceweekend,
    [manager.Ssimseason] = game.mode_raceweekend_season,
    [manager.Scareer] = game.mode_career_load,
}

local function loadAll(kind, list, afterEach)
    for slot, entry in ipairs(list(kind)) do
        if games[kind] then
            load(entry[2], manager.initActionLoadGame, games[kind], tostring(slot))
        else
            load(entry[2], manager.initActionLoadUCC, 0, kind, entry[2], slot)
        end
        if afterEach then afterEach() end
    end
end

assert(succeeds(manager.initActionRetrieveFiles))
loadAll(manager.Preplay, manager.preFetchedUCCFileTable)
loadAll(manager.P1profile, manager.preFetchedUCCFileTable, function()
    for kind in pairs(games) do loadAll(kind, manager.GetLoadedProfileSaveSlotNames) end
    loadAll(manager.Pcarsetup, manager.GetLoadedProfileSaveSlotNames)
    loadAll(manager.SingameSave, manager.GetLoadedProfileSaveSlotNames)
end)
print("saves loaded: " .. loaded)
