-- Five seasons by the career's rules. Every weekend is simulated, every test is skipped, every message is read, and
-- the first offer is signed each time.
dofile("Frontend/Scripts/rules.lub")
j4exec.load_persistant_data()

local calendar, mail = careercalendar, communications

local function readMessages()
    for _, format in ipairs { mail.cEmail, mail.cFax } do
        for index = 0, mail.numCommunications(format) - 1 do mail.commBody(index, format) end
    end
    for number, fax in ipairs(mail.communicationsInfo(mail.cFax)) do
        if fax[mail.cSubject] == mail.cInfoJobContract and rules.sign(number - 1) then return end
    end
end

local function simulateWeekend()
    game.gamemode(game.mode_raceweekend_career)
    game.playercount(0)
    rules.enterWeekend()
    j4exec.set_options_from_fe()
    j4exec.fake_raceweekend_career()
    assert(rules.finishWeekend(), "the weekend has no result")
end

local races = 0
assert(rules.newCareer("Alex Reedham", "Britain"))
repeat
    readMessages()
    if rules.eventToday() == calendar.cRace then
        simulateWeekend()
        races = races + 1
    elseif rules.eventToday() == calendar.cTest then
        rules.finishTest(false)
    elseif rules.nextDay() and calendar.isSeasonEndDay() then
        print(("season %d: %d races, champion %s"):format(calendar.season + 1, calendar.round,
            career.getDriverInChampionshipPosition(1)))
    end
until rules.isOver()
print(("career over after %d races"):format(races))
