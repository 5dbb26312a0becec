-- Signs the saved career's driver for a race seat, and saves it on the day of the next race.
dofile("Frontend/Scripts/rules.lub")
j4exec.load_persistant_data()
local manager, mail = memCardMgr, communications
local _, failureOf = dofile("Frontend/Scripts/failure.lub")

assert(not failureOf(manager.initActionRetrieveFiles))
assert(not failureOf(manager.initActionLoadUCC, 0, manager.P1profile,
    manager.preFetchedUCCFileTable(manager.P1profile)[1][2]))
local name = manager.GetLoadedProfileSaveSlotNames(manager.Scareer)[1][2]
assert(not failureOf(manager.initActionLoadGame, game.mode_career_load, "1"))
assert(career.StartCareer() == false)

local terms = contract("corrin", career.cDriver2)
terms.type, terms.length = career.cFixedContract, careercalendar.cSeasonLength
career.assignContract(terms)
while rules.eventToday() ~= careercalendar.cRace do
    for _, format in ipairs { mail.cEmail, mail.cFax } do
        for index = 0, mail.numCommunications(format) - 1 do mail.commBody(index, format) end
    end
    if rules.eventToday() then rules.finishTest(false) else rules.nextDay() end
end
assert(not failureOf(manager.initActionSaveGame, game.mode_career_load, "1", name))
