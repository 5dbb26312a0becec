-- include: setup card rules desk portrait
-- The career's home: today, the next event, and the ways to everything else.
local tr = style.tr
local calendar, player, mail = careercalendar, careerplayer, communications

local listWidth, cardLeft, cardWidth = 196, 232, 256
local headPlace, helmetPlace = { 312, 12, 60 }, { 356, 14, 58 }  -- in the title bar
local view  -- what is shown; made anew whenever the career has moved
local isSimulating = false

local function look()
    local event, kind = calendar.getRaceInfo(calendar.cNextRace)
    local driver = player.playerDriver()
    view = { driver = driver, place = rules.place(driver), signed = rules.nextContract() }
    if kind ~= calendar.cNoSession then
        view.event, view.days = event, rules.daysUntil(event)
        view.track = game.trackinfo(event[calendar.cTrackIndex] + 1)
        view.laps = kind == calendar.cRace and calendar.getRaceDistance(calendar.round) or rules.nextTest().laps
    else
        view.champion = career.driverInfo(career.getDriverInChampionshipPosition(1))
        view.bestTeam = career.getTeamInChampionshipPosition(1)
    end
end

-- ---- Steps

local function readOldestUnread()
    local oldest
    for _, message in ipairs(desk.messages()) do
        if not message.isRead then oldest = message end
    end
    desk.read(oldest)
end

local function take(step)
    desk.isSaved(false)
    step()
    menu.refresh(true)
end

-- Asks first if an offer expires with this step.
local function pass(step)
    local function go() take(step) end
    if mail.commExpiringDay() then menu.ask("hub.expires", go) else go() end
end

local function drive(kind)
    desk.isSaved(false)
    menu.finish(kind)
end

local function driveWeekend()
    game.playercount(1)
    drive(game.mode_raceweekend_career)
end

-- Has the boot script simulate the weekend between two frames. That script then resets `game.gamemode()`.
local function simulateWeekend()
    desk.isSaved(false)
    game.playercount(0)
    game.gamemode(game.mode_raceweekend_career)
    isSimulating = true
end

local function runTest()
    local test = rules.nextTest()
    menu.dialog(function() return desk.taskText(test) end, {
        menu.action("test.drive", function() drive(test.mode) end),
        menu.action("test.skip", function()
            take(function() rules.finishTest(false) end)
        end),
    }, menu.close)
end

local function nextStep()
    local today = rules.eventToday()
    if mail.numNewCommunications() > 0 then return "hub.read", readOldestUnread end
    if rules.isOver() then return "hub.summary", function() menu.go("record") end end
    if today == calendar.cTest then return "hub.test", runTest end
    if today and rules.isRacing() then return "hub.race", driveWeekend end
    if today then return "hub.follow", simulateWeekend end
    return "hub.continue", function() pass(rules.advance) end
end

local function isDayDone() return not (rules.eventToday() or mail.needReading() or rules.isOver()) end

local function leave()
    local function go() menu.finish(game.mode_none) end
    if desk.isSaved() then go() else menu.offer("card.ask.save", function() desk.save(go) end, go) end
end

local function unreadText()
    local unread = mail.numNewCommunications()
    return unread > 0 and tr("hub.unread", unread) or ""
end

local function rows()
    return {
        menu.action(nextStep()),
        menu.with(menu.action("hub.nextday", function() pass(rules.nextDay) end), { enabled = isDayDone }),
        menu.link("hub.inbox", "inbox", unreadText),
        menu.link("hub.calendar", "calendar"),
        menu.link("hub.team", "team"),
        menu.link("hub.standings", "standings"),
        menu.link("hub.record", "record"),
        menu.action("hub.save", desk.save),
        menu.action("hub.leave", leave),
    }
end

-- ---- Drawing

local function drawDate()
    local y = style.top
    style.slab(cardLeft, y, cardWidth, 24, style.panelBlue)
    style.text(tr("weekday." .. calendar.weekday + 1) .. " " .. desk.dateText(calendar.getDateString()),
        cardLeft + cardWidth / 2, y + 3, style.plain, style.white, "centre", cardWidth - 16)
end

local function drawEvent()
    local event, track, top = view.event, view.track, style.top + 28
    style.circuit(track.name, cardLeft, top, cardWidth, 200)

    local x, y, width = cardLeft + 10, top + 216, cardWidth - 20
    local date = event[calendar.cDate]
    local wait = view.days > 1 and tr("hub.indays", view.days) or tr(view.days == 1 and "hub.tomorrow" or "hub.today")
    style.lowerPanel(cardLeft, y, cardWidth)
    y = style.cardHead(track.country, track.trackname, desk.eventName(event) .. ", " .. wait, x, y, width)
    y = style.figure(tr("hub.begins"), desk.dayText(date[calendar.cDay], date[calendar.cMonth]), x, y, width)
    style.figure(tr("hub.distance"), tr("hub.laps", view.laps), x, y, width)
end

local function drawChampions()
    local x, y, width = cardLeft + 10, style.top + 40, cardWidth - 20
    local champion = view.champion
    style.panel(cardLeft, y - 12, cardWidth, style.bottom - y + 10)
    style.text(style.capitals(tr("hub.seasonover")), x, y, style.strong, style.white, "left", width)
    for _, winner in ipairs {
        { "hub.champion", champion:nationality(), champion:initName(), champion:totalPoints() },
        { "hub.bestteam", world.teams[view.bestTeam].country, desk.teamName(view.bestTeam),
            career.teamInfo(view.bestTeam):totalPoints() },
    } do
        style.rule(x, y + 36, width)
        style.text(tr(winner[1]), x, y + 48, style.small, style.grey)
        y = style.cardHead(winner[2], winner[3], tr("career.points", winner[4]), x, y + 72, width)
    end
end

local function drawDriver()
    local x, y, width = style.left + 10, style.top + 248, listWidth - 20
    style.lowerPanel(style.left, y, listWidth)
    y = style.cardHead(view.driver:nationality(), view.driver:surname(), desk.seatLine(), x, y - 2, width) - 2
    if view.signed then
        y = style.figure(tr("hub.signed"), desk.teamName(view.signed.teamID), x, y, width)
    else
        y = style.figure(tr("contract.seat"), rules.hasSeat() and desk.seatName(player.playerPosition()) or "-", x, y,
            width)
    end
    local points = view.driver:totalPoints()
    local pointsText = tr(points == 1 and "career.pt" or "career.pts", points)
    local standing = view.place and desk.placeText(view.place) .. ", " .. pointsText
    style.figure(tr("hub.standing"), standing or "-", x, y, width)
end

menu.screen {
    node = "hub",
    title = function() return tr("hub.title", calendar.season + 1, career.cCareerLength) end,
    back = leave,
    studio = "none",
    width = listWidth,
    rows = rows,
    enter = look,
    leave = portrait.close,
    update = function()
        if not isSimulating or game.gamemode() ~= game.mode_none then return end
        isSimulating, shared.showsLastRace = false, true
        menu.go("standings")
    end,
    draw = function()
        drawDate()
        drawDriver()
        portrait.draw(player.playerHead(), player.playerHelmet(), headPlace, helmetPlace)
        if view.event then drawEvent() else drawChampions() end
    end,
}
