-- include: racing weekend
-- The player's place in the garage during practice, qualifying and a test drive: the times, and what he can do next.
local tr = style.tr
local times
local awaitsSkip, state
local roundsTold = 0  -- of qualifying

local function send(event) return function() raceweekend.event(event) end end

local function follow() weekend.follow("monitor") end

local function isPractice() return not racing.isTestDrive() and not weekend.isQualifying() end

local function mayDrive()
    if racing.isTestDrive() then return true end
    if weekend.isQualifying() then return raceweekend.waiting_for_player() end
    return not raceweekend.player_finished()
end

local function printTime()
    if racing.isTestDrive() then return end
    print(("session %d, %d min left"):format(raceweekend.current_session(), raceweekend.time_remaining() / 60))
end

local function skip(event)
    return function()
        raceweekend.event(event)
        awaitsSkip = true
    end
end

local function title()
    if racing.isTestDrive() then return tr("main.testdrive") end
    return tr(weekend.sessionKeys[raceweekend.current_session()])
end

local function drawTimes(mode, y, lines)
    local lineHeight = 17
    style.box(style.left, y, style.right - style.left, lines * lineHeight + 3, style.panelDark)
    style.box(style.left, y, style.right - style.left, lineHeight + 1, style.panelBlue)
    for line = 2, lines - 1, 2 do
        style.box(style.left, y + 2 + line * lineHeight, style.right - style.left, lineHeight, style.stripe)
    end
    times:mode(mode)
    times:position(style.size - y - lineHeight)
    times:update()
    times:render()
end

local allTimes = {
    title = title,
    help = "monitor.colours",
    enter = function() shared.picture = nil end,
    leave = function() shared.picture = weekend.picture end,
    update = follow,
    draw = function() drawTimes(times.fullscreen, 74, 21) end,
}

-- How a round has ended for the player, with a time and without one.
local outcomes = {
    { "monitor.round1", "monitor.round1.notime" }, { "monitor.round2", "monitor.round2.notime" },
}

local function tellRound()
    local round = weekend.isQualifying() and raceweekend.qualificationrounds_complete() or 0
    local isNew = round > roundsTold
    roundsTold = round
    if not isNew then return end
    local place, time = raceweekend.qualifying_result(round)
    local text = tr(outcomes[round][time and 1 or 2], place, time and style.time(time))
    menu.tell(function() return text end).update = follow
end

local function canSkipRuns() return weekend.isQualifying() and not raceweekend.session_finished() end

-- Asks while the player may still drive for his place on the grid.
local function endSession()
    local quit = send(raceweekend.event_quit_session)
    local isDone = raceweekend.player_finished() and raceweekend.qualificationrounds_complete() > 0
    if not weekend.isQualifying() or isDone then return quit() end
    menu.ask("monitor.end.ask", function()
        quit()
        menu.dialog("monitor.end.ask", {}).update = follow  -- until the programme comes
    end).update = follow
end

local rows = {
    {
        key = "monitor.drive",
        shown = mayDrive,
        help = function() return tr(weekend.isQualifying() and "monitor.drive.flying" or "monitor.drive.help") end,
        choose = function()
            if racing.isTestDrive() then pause.leave_garage() else raceweekend.event(raceweekend.event_leave_garage) end
        end,
    },
    {
        key = "monitor.turn",
        shown = function() return canSkipRuns() and not mayDrive() and not raceweekend.player_finished() end,
        choose = skip(raceweekend.event_skip_player),
    },
    {
        key = "monitor.round",
        shown = function() return canSkipRuns() and raceweekend.player_finished() end,
        choose = skip(raceweekend.event_skip_player),
    },
    {
        key = "monitor.next",
        shown = function() return raceweekend.player_finished() and not canSkipRuns() end,
        choose = send(raceweekend.event_quit_session),
    },
    weekend.garage,
    {
        key = "monitor.skip",
        shown = function() return isPractice() and raceweekend.ffwd_available() end,
        choose = skip(raceweekend.event_advance_time),
    },
    menu.action("monitor.times", function() menu.open(allTimes) end),
    {
        key = "monitor.end",
        shown = function() return not racing.isTestDrive() and (canSkipRuns() or not raceweekend.player_finished()) end,
        help = function() return tr(weekend.isQualifying() and "monitor.end.qualifying" or "monitor.end.help") end,
        choose = endSession,
    },
    menu.with(weekend.quit, { shown = function() return not racing.isTestDrive() end }),
    menu.with(weekend.quitTestDrive, { shown = racing.isTestDrive }),
}

-- Changes whenever the list needs other rows.
local function stateOfSession()
    local bits = 0
    for _, row in ipairs(rows) do bits = 2 * bits + (row.shown and row.shown() and 1 or 0) end
    return bits
end

local function status()
    if racing.isTestDrive() then return tr("monitor.free"), game.trackinfo(game.track()).trackname end
    if raceweekend.session_finished() then return tr("monitor.over"), "" end
    if isPractice() then return raceweekend.time_remaining_str(), tr("monitor.left") end
    local round = tr("monitor.roundof", raceweekend.qualificationrounds_complete() + 1)
    return round, tr(mayDrive() and "monitor.yourturn" or raceweekend.player_finished() and "monitor.done"
        or "monitor.wait")
end

local function drawStatus()
    local width, y = 216, weekend.picture.y + weekend.picture.height - 38
    local large, small = status()
    style.panel(style.left, y, width, 40, style.panelDark)
    style.text(style.capitals(large), style.left + 12, y + 3, style.strong, style.white, "left", width - 24)
    style.text(small, style.left + 12, y + 22, style.small, style.amber, "left", width - 24)
end

menu.screen {
    node = "monitor",
    title = title,
    back = false,
    rows = rows,
    width = 216,
    enter = function()
        times = times or sessionmonitor()
        state = stateOfSession()
        shared.picture = weekend.picture
    end,
    focus = function()
        racing.awaitNewPress()
        printTime()
        raceweekend.event(raceweekend.event_sessionmonitor_start)
    end,
    press = function(button) return button == "cross" and not racing.takesPress() end,
    update = function()
        if awaitsSkip and awaitsSkip ~= true then printTime() end
        awaitsSkip = awaitsSkip == true and "sent" or nil  -- the game's next step carries out the skip
        if state ~= stateOfSession() and racing.garageNode() == "monitor" then menu.refresh() end
        tellRound()
        weekend.follow("monitor")
    end,
    draw = function()
        drawStatus()
        drawTimes(times.currentext, 308, 6)
    end,
}
