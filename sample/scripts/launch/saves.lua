-- Makes or loads the profile "Anna", moves her first career one day on, and saves it.
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")

local manager, name = memCardMgr, "Anna"
local _, failureOf = dofile("Frontend/Scripts/failure.lub")

local function isOnCard()
    for _, profile in ipairs(manager.preFetchedUCCFileTable(manager.P1profile)) do
        if profile[2] == name then return true end
    end
end

local function today() return ("%d/%d/%d"):format(careercalendar.day, careercalendar.month + 1, careercalendar.year) end

local function loadAnna()
    local reason = failureOf(manager.initActionLoadUCC, 0, manager.P1profile, name)
    if reason then return reason end
    if manager.GetLoadedProfileSaveSlotNames(manager.Scareer)[1][2] ~= "" then
        reason = failureOf(manager.initActionLoadGame, game.mode_career_load, "1")
    end
    return reason or career.StartCareer() == nil and "damaged"
end

local reason = failureOf(manager.initActionRetrieveFiles)
if reason then return print("load failed: " .. reason) end

if isOnCard() then
    reason = loadAnna()
    if reason then return print("load failed: " .. reason) end
    print("loaded " .. name .. ", career day " .. today())
else
    reason = failureOf(manager.initActionSaveUCC, 0, manager.P1profile, name)
    if reason then return print("save failed: " .. reason) end
    career.StartCareer()
    print("made " .. name)
end

careercalendar.nextDay()
reason = failureOf(manager.initActionSaveGame, game.mode_career_load, "1", career.encodeMangledSaveName { name })
print(reason and "save failed: " .. reason or "saved, career day " .. today())
