-- Plays two careers by their rules, without pictures: five seasons of a driver who stays away from every test, and one
-- season of a driver who ends each test just within its target, and whose races the computer drives. Both drivers read
-- every message and sign the first offer. Each change of their seats is printed.
local engine, isDriving = careerplayer, false

-- Only the rules see this table, which has a test's time just within its target.
careerplayer = setmetatable({}, { __index = function(_, name)
    if name == "testTime" and isDriving then return engine.testTargetTime - 0.1 end
    return engine[name]
end })
dofile("Frontend/Scripts/rules.lub")
careerplayer = engine
j4exec.load_persistant_data()

local calendar, player, mail = careercalendar, careerplayer, communications
local seats = { [career.cTestDriver] = "test driver", [career.cDriver2] = "second driver",
    [career.cDriver1] = "first driver" }

local function readMessages()
    for _, format in ipairs { mail.cEmail, mail.cFax } do
        for index = 0, mail.numCommunications(format) - 1 do mail.commBody(index, format) end
    end
    local faxes = mail.communicationsInfo(mail.cFax)
    for number = #faxes, 1, -1 do
        if faxes[number][mail.cSubject] == mail.cInfoJobContract and rules.sign(number - 1) then return end
    end
end

local function followWeekend()
    game.playercount(0)
    rules.enterWeekend()
    j4exec.set_options_from_fe()
    j4exec.fake_raceweekend_career()
end

local function driveWeekend()
    game.playercount(1)
    rules.enterWeekend()
    j4exec.set_options_from_fe()
    j4exec.set_options_from_xml("driven")
    j4exec.create_game(game.gamemode())
    repeat j4exec.UpdateLocalGame() until career.getRaceWinner(calendar.round + 1)
    j4exec.ShutDownGame()
end

local function passEvent()
    if rules.eventToday() == calendar.cTest then return rules.finishTest(isDriving) end
    game.gamemode(game.mode_raceweekend_career)
    if isDriving and rules.isRacing() then driveWeekend() else followWeekend() end
    assert(rules.finishWeekend(), "the weekend has no result")
end

local function play(isOver)
    local seat
    assert(rules.newCareer("Alex Reedham", "Britain"))
    repeat
        readMessages()
        if rules.eventToday() then
            passEvent()
        elseif rules.nextDay() and calendar.isSeasonEndDay() then
            print(("season %d: %d races, champion %s"):format(calendar.season + 1, calendar.round,
                career.getDriverInChampionshipPosition(1)))
        end
        local now = rules.hasSeat() and seats[player.playerPosition()] .. " of " .. player.playerTeam()
            or seat and "dismissed"
        if now ~= seat then print(calendar.getDateString() .. " " .. now) end
        seat = now
    until isOver()
end

print("career without a lap")
play(rules.isOver)
isDriving = true
print("career at the target's pace")
play(calendar.isSeasonEndDay)
