-- The career's rules. The engine keeps the dates, seats, results and messages; these functions decide what follows
-- from them. They keep nothing themselves, so a saved career holds all there is, and any Lua state may run them.
rules = {}

local calendar, player, mail = careercalendar, careerplayer, communications
local me = career.cPlayerRefName

local reviewEvery = 4           -- races of a season
local offerDays = 7             -- until an offer expires, or its contract begins
local offerRaces, mostOffers = 5, 3
local rollingReach = 2          -- places in the championship by which a team with a rolling offer may be ahead
local scoreForFirstSeat = 20    -- above the lowest score for a fixed contract
local placesForPraise = 2       -- better than the objective
local firstTeamAfterTest, lastTeam = 8, 10
local accidentRating = -400     -- a retirement with a weekend's rating below this was an accident
local noTestTime = 9999999      -- s, what the engine notes for a test without a result
local inboxLimit = 90

-- The texts that a message about a test or a warning can have.
rules.testBeaten, rules.testMissed, rules.testWithoutTime = 1, 2, 3
rules.warnedOfPlace, rules.warnedOfMate, rules.warnedOfTest, rules.warnedOfRace = 1, 2, 3, 4

-- The number in a message about a test holds a figure beside its text: in an invitation the kind of test, in an answer
-- the target in ms, or 0 if the player stayed away.
local textsPerFigure = 8
local function withFigure(text, figure) return text + textsPerFigure * figure end
function rules.textAndFigure(number) return number % textsPerFigure, math.floor(number / textsPerFigure) end

-- The tests by the calendar's kinds. Either one of the laps must beat the target, or all of them together.
local oneLap, allLaps = game.mode_career_timeattack_singlelapturns, game.mode_career_timeattack_multilapturn
rules.tests = {
    [calendar.cEarningDriveT1] = { mode = oneLap, laps = 3 },
    [calendar.cEarningDriveT2] = { mode = allLaps, laps = 3 },
    [calendar.cTestL3] = { mode = allLaps, laps = 3 },
    [calendar.cTestL5] = { mode = allLaps, laps = 5 },
}

-- Which text answers a time. If the player has none, the engine notes `noTestTime`.
local function judgeTest(time, target)
    if time >= noTestTime then return rules.testWithoutTime end
    return time < target and rules.testBeaten or rules.testMissed
end

function rules.nextTest() return rules.tests[calendar.getRaceAllFlags()] end  -- nil unless the next event is a test

-- ---- The player's standing

function rules.hasSeat() return player.playerPosition() >= career.cTestDriver end
function rules.isRacing() return player.playerPosition() > career.cTestDriver end
function rules.team() return rules.hasSeat() and career.teamInfo(player.playerTeam()) or nil end

-- The contract that the player has signed and that hasn't begun.
function rules.nextContract()
    local terms = player.playerContract(player.cNextContract)
    return terms.type ~= career.cNoContract and terms or nil
end

function rules.score() return 100 - 5 * (player.reputationRanking() - 1) end
function rules.objectives(team) return career.teamObjectives()[team.ranking] end

-- The driver's place in the championship, from 1; nil if he hasn't raced this season.
function rules.place(driver)
    local place = driver:championshipPosition()
    return calendar.round > 0 and place <= 21 and place or nil
end

function rules.isOver() return calendar.season + 1 >= career.cCareerLength and calendar.isSeasonEndDay() end

-- calendar.cRace or calendar.cTest if one begins today.
function rules.eventToday() return calendar.isRaceDay() and calendar.getRaceType() or nil end

local function dayOfYear(day, month)
    for earlier = 0, month - 1 do
        local _, first, last = calendar.getRaceSchedule(earlier)
        day = day + last - first + 1
    end
    return day
end

-- `event` is the table of information about an event of this season.
function rules.daysUntil(event)
    local date = event[calendar.cDate]
    return dayOfYear(date[calendar.cDay], date[calendar.cMonth]) - dayOfYear(calendar.day, calendar.month)
end

-- All teams or drivers of the career, ordered by a number that each has.
function rules.sorted(byName, numberOf)
    local list = {}
    for _, entry in pairs(byName) do table.insert(list, entry) end
    table.sort(list, function(a, b) return numberOf(a) < numberOf(b) end)
    return list
end

-- The drivers who have raced this season or, before its first round, those who have a race seat.
function rules.driversByStanding()
    local drivers = {}
    if calendar.round > 0 then
        for name, driver in pairs(career.driverInfo()) do drivers[name] = rules.place(driver) and driver end
    else
        for _, team in pairs(career.teamInfo()) do
            for _, name in ipairs { team.driver1name, team.driver2name } do drivers[name] = career.driverInfo(name) end
        end
    end
    return rules.sorted(drivers, function(driver) return driver:championshipPosition() end)
end

function rules.teamsByStanding()
    return rules.sorted(career.teamInfo(), function(team) return team:positionInChampionship() end)
end

-- ---- Messages

local function deleteOldest(isToGo)
    for _, format in ipairs { mail.cEmail, mail.cFax } do
        local list = mail.communicationsInfo(format)
        for number = #list, 1, -1 do
            if isToGo(list[number]) then
                mail.deleteCommunication(number - 1, format)
                return true
            end
        end
    end
end

local function send(format, sender, subject, fields)
    if mail.numCommunications(mail.cAnyCommunication) >= inboxLimit then
        if not deleteOldest(function(message) return message[mail.cRead] end) then
            deleteOldest(function() return true end)
        end
    end
    fields = fields or {}
    fields[mail.cFormat], fields[mail.cSender], fields[mail.cSubject] = format, sender, subject
    mail.newCommunication(fields)
end

local function host() return rules.hasSeat() and player.playerTeam() or mail.cJ4 end

local function inviteToTest()
    local event, kind = calendar.getRaceInfo(calendar.cNextRace)
    if kind ~= calendar.cTest or rules.nextContract() then return end
    send(mail.cEmail, host(), mail.cInfoTakeTest, {
        [mail.cMessage] = withFigure(rules.hasSeat() and 2 or 1, calendar.getRaceAllFlags()),
        [mail.cDate] = rules.daysUntil(event),
        [mail.cTrack] = event[calendar.cTrackIndex],
    })
end

-- ---- Contracts

local function conditionsOf(team) return career.teamConditions()[team.ranking] end
local function mayOfferFixed(team) return rules.score() >= conditionsOf(team).fixedmincs end

local function offer(team, seat)
    local isFixed = mayOfferFixed(team)
    career.teamOfferStanding(team.name, true)
    send(mail.cFax, team.name, mail.cInfoJobContract, {
        [mail.cPosition] = seat,
        [mail.cContract] = isFixed and career.cFixedContract or career.cRollingContract,
        [mail.cLength] = isFixed and conditionsOf(team).fixedcbaselength or 0,
        [mail.cContractStartDate] = offerDays,
        [mail.cStartRound] = select(2, calendar.getNextRoundandDays(offerDays)),
    })
end

-- The last team takes a driver who has failed, but not one who has stayed away and has had a team before.
local function offerAfterTest(text)
    local isPassed = text == rules.testBeaten
    local hasHadTeam = #player.playerHistory()[player.cNumTeams] > 0
    if text == rules.testWithoutTime and hasHadTeam then return end
    for _, team in ipairs(rules.sorted(career.teamInfo(), function(team) return -team.ranking end)) do
        if isPassed and team.ranking >= firstTeamAfterTest then
            offer(team, career.cDriver2)
        elseif team.ranking == lastTeam then
            offer(team, career.cTestDriver)
        end
    end
end

-- Each team asks only once a season, the best first, and none asks a driver who has just moved.
local function offerBetterSeats()
    local firstRound = calendar.cSeasonLength - offerRaces + 1
    local hasMoved = rules.team().offercontract and calendar.round - player.currentRWWithTeam >= firstRound
    if calendar.round < firstRound or hasMoved then return end
    local standing = rules.team():positionInChampionship()
    for place, team in ipairs(rules.teamsByStanding()) do
        if place >= standing or mail.numContractsPending() >= mostOffers then return end
        local conditions = conditionsOf(team)
        local mayOfferRolling = rules.score() <= conditions.rollingmaxcs and standing - place <= rollingReach
        if not team.offercontract and (mayOfferFixed(team) or mayOfferRolling) then
            local isStar = rules.score() >= conditions.fixedmincs + scoreForFirstSeat
            offer(team, isStar and career.cDriver1 or career.cDriver2)
        end
    end
end

local function beginSignedContract()
    local terms = rules.nextContract()
    if not terms or terms.date > calendar.date then return end
    career.assignContract()
    send(mail.cEmail, terms.teamID, mail.cInfoContractBeginning, { [mail.cPosition] = terms.position })
end

-- Signs the contract in the fax of this index, from 0. The other offers are withdrawn.
function rules.sign(index)
    if mail.commBody(index, mail.cFax)[mail.cValid] == 0 then return false end
    player.signContract(index)
    mail.deletePending()
    beginSignedContract()
    return true
end

local function promote()
    local terms = player.playerContract()
    terms.position = terms.position + 1
    career.assignContract(terms)
    send(mail.cFax, terms.teamID, mail.cInfoPromotion, { [mail.cPosition] = terms.position })
end

local function dismiss(subject)
    send(mail.cFax, player.playerTeam(), subject)
    career.assignContract(contract(player.playerTeam(), -1))
    calendar.bookTests()
end

local function renew()
    local terms = player.playerContract()
    terms.length, terms.date = conditionsOf(rules.team()).fixedcbaselength, calendar.date
    career.assignContract(terms)
    career.teamOfferStanding(terms.teamID, false)
    send(mail.cFax, terms.teamID, mail.cInfoContractRenewal, { [mail.cMessage] = terms.length })
end

local function isContractOver()
    return player.playerContractType() == career.cFixedContract and player.lastRaceWithTeam()
end

-- The second complaint in a row ends the contract. After the contract's last race the first complaint ends it, with a
-- letter of its own.
local function complain(text)
    if player.positionObjFails() > 0 then return dismiss(mail.cInfoFired) end
    player.positionObjFails(1)
    if isContractOver() then return end
    send(mail.cEmail, player.playerTeam(), mail.cInfoWarning, { [mail.cMessage] = text })
end

-- A test driver must pass a test before he may race.
local function judgeTester(text)
    if text == rules.testBeaten then return promote() end
    if text == rules.testWithoutTime then return complain(rules.warnedOfTest) end
    player.positionObjFails(0)
end

-- Nobody is judged by a season's first races, nor by his first with the team.
local function isReviewed(round, racesWithTeam) return round % reviewEvery == 0 and racesWithTeam >= reviewEvery end

function rules.racesToReview()
    local races = 0
    repeat
        races = races + 1
        local round = (calendar.round + races - 1) % calendar.cSeasonLength + 1
    until isReviewed(round, player.currentRWWithTeam + races)
    return races
end

-- The lowest place that a review praises. Even the best team, which expects second place, praises only the first.
function rules.praisedPlace(team)
    return math.max(rules.objectives(team).positionobj - placesForPraise, 1)
end

local function review()
    local objectives, place = rules.objectives(rules.team()), player.championshipPos()
    local hasLostTooOften = player.beatTeamMateFails() > objectives.losingtoteammate
    -- Until the next review his team-mate may beat him once more.
    if hasLostTooOften then player.beatTeamMateFails(objectives.losingtoteammate - 1) end
    if place > objectives.positionobj + objectives.positionobjtoler then return complain(rules.warnedOfPlace) end
    if hasLostTooOften then return complain(rules.warnedOfMate) end
    player.positionObjFails(0)
    if place > rules.praisedPlace(rules.team()) then return end
    send(mail.cEmail, player.playerTeam(), mail.cInfoPraise, { [mail.cMessage] = place })
    if player.playerPosition() < career.cDriver1 then promote() end
end

-- A driver counts as disqualified if he leaves the race or is shown the black flag.
local function wasDisqualified()
    local result = career.RaceResults()[player.playerDriver().raceposition]
    return result ~= nil and result[4] == "disqualified"
end

-- Judges the player after a race, unless he has signed elsewhere or this was his career's last race.
local function judgeContract()
    local isLastRace = calendar.season + 1 >= career.cCareerLength and calendar.round >= calendar.cSeasonLength
    if not rules.hasSeat() or rules.nextContract() or isLastRace then return end
    if rules.isRacing() then
        if wasDisqualified() then
            complain(rules.warnedOfRace)
        elseif isReviewed(calendar.round, player.currentRWWithTeam) then
            review()
        end
    end
    if isContractOver() then
        if player.positionObjFails() > 0 then dismiss(mail.cInfoContractTermination) else renew() end
    end
    if rules.isRacing() and player.positionObjFails() == 0 then offerBetterSeats() end
end

-- ---- Reputation

local function rateDrivers()
    local results, drivers = career.RaceResults(), career.driverInfo()
    for name, driver in pairs(drivers) do
        local reputation, place = 0, driver.raceposition
        if place > 0 then
            local mate = drivers[career.teamInfo(career.getDriverTeam(name)):teamMate(name)]
            local isAheadOfMate = place < mate.raceposition
            local hadAccident = results[place][4] == "retired" and driver.racereputation < accidentRating
            reputation = driver:racePoints() + (driver:qualifyingPosition() == 1 and 1 or 0)
                + (driver.racereputation > 0 and 1 or 0) + (isAheadOfMate and 1 or 0) - (hadAccident and 2 or 0)
            if name == me and not isAheadOfMate then player.beatTeamMateFails(player.beatTeamMateFails() + 1) end
        end
        career.DriverLastRaceRep(name, reputation)
    end
    career.CalculateDriversRR()

    -- Drivers who are level keep their order.
    local ranking = rules.sorted(career.driverInfo(), function(driver)
        return driver.repranking / 100 - driver.totalreputation
    end)
    for place, driver in ipairs(ranking) do ranking[place] = driver.refname end
    career.totalReputationRanking(ranking)
end

-- ---- Days and events

local function beginSeason()
    career.StartNewSeason()
    player.beatTeamMateFails(0)
    if not rules.hasSeat() then calendar.bookTests() end
    send(mail.cEmail, host(), mail.cInfoBeginCS, { [mail.cDate] = calendar.getDaysToNextGP() })
end

local function beginDay()
    mail.flushPending()
    mail.inValidate()
    beginSignedContract()
    if calendar.isSeasonStartDay() then beginSeason() end
    if calendar.isSeasonEndDay() then
        local subject = rules.isOver() and mail.cInfoEndCareer or mail.cInfoEndSeason
        send(mail.cEmail, mail.cJ4, subject, { [mail.cMessage] = calendar.season })
    end
end

-- Only the name's first two words count, so what follows the first is kept together.
function rules.newCareer(name, country)
    if not career.StartCareer() then return false end
    local forename, surname = name:match("^(%S+) +(.+)$")
    player.playerName(surname and forename .. " " .. surname:gsub(" +", "\160") or name)
    player.playerNationality(country)
    mail.deleteCommunication(0, mail.cEmail)  -- the engine's invitation names no circuit
    inviteToTest()
    return true
end

-- Returns false if today still has an event or a message that needs reading, or is the last day.
function rules.nextDay()
    if rules.eventToday() or mail.needReading() or rules.isOver() then return false end
    calendar.nextDay()
    beginDay()
    return true
end

-- Goes on to the next day on which something happens.
function rules.advance()
    local unread = mail.numNewCommunications()
    while rules.nextDay() and mail.numNewCommunications() == unread and not mail.commExpiringDay() do end
end

-- Sets `game` up for today's test: the player is alone in the sun, in his team's car or an unpainted one.
function rules.enterTest()
    local team = rules.hasSeat() and player.playerTeam() or "studio"
    game.grid(1, me, team)
    game.entrantcount(1)
    game.playercount(1)
    game.playerdriver(me)
    game.playerteam(team)
    game.track(calendar.getRaceVenue() + 1)
    game.lapcount(rules.nextTest().laps)
    game.climate(game.sunny)
end

-- Closes today's test with its result. A test that wasn't driven counts as failed.
function rules.finishTest(wasDriven)
    local kind = calendar.getRaceAllFlags()
    calendar.nextRace()
    career.UpdateCareerResults()
    local text = judgeTest(player.testTime, player.testTargetTime)
    local target = wasDriven and math.floor(player.testTargetTime * 1000) or 0
    send(mail.cEmail, host(), mail.cInfoPracticeResults, { [mail.cMessage] = withFigure(text, target) })

    if rules.nextContract() then return end
    if rules.hasSeat() then
        if not rules.isRacing() then judgeTester(text) end
    elseif mail.numContractsPending() == 0 and (text == rules.testBeaten or kind ~= calendar.cEarningDriveT1) then
        offerAfterTest(text)
    end
    if kind == calendar.cEarningDriveT2 and not rules.hasSeat() then calendar.bookTests() end
    if text ~= rules.testBeaten then inviteToTest() end
end

-- Sets `game` up for today's weekend: the cars stand in the order of their teams.
function rules.enterWeekend()
    local slot = 0
    for _, team in ipairs(rules.teamsByStanding()) do
        for _, driver in ipairs { team.driver1name, team.driver2name } do
            slot = slot + 1
            game.grid(slot, driver, team.name)
        end
    end
    game.entrantcount(slot)
    game.track(calendar.getRaceVenue() + 1)
    if rules.isRacing() then
        game.playerdriver(me)
        game.playerteam(player.playerTeam())
    end
end

-- Closes today's weekend. If its race has no result, returns false, and the weekend is still to come.
function rules.finishWeekend()
    if not career.getRaceWinner(calendar.round + 1) then return false end
    calendar.nextRace()
    career.UpdateCareerResults()
    rateDrivers()
    judgeContract()
    beginDay()
    inviteToTest()
    return true
end
