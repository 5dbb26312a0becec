-- include: card racing weekend setup
-- The weekend's programme, between two sessions. There is no way back to an earlier one.
local tr = style.tr
local days = { "day.friday", "day.friday", "day.saturday", "day.saturday", "day.saturday", "day.sunday" }
local minutes = { 60, 60, 45, 45 }
local done  -- the number of the session that is over

-- The kinds of weekend that can be saved here. A career is saved between its weekends instead.
local savedKinds = { [game.mode_raceweekend] = "weekend", [game.mode_raceweekend_season] = "season" }

-- The save's name tells where the weekend goes on.
local save = menu.action("weekend.save", function()
    local place, nextSession = game.trackinfo(game.track()).location, tr(weekend.sessionKeys[done + 1])
    card.save(savedKinds[game.gamemode()], place .. ", " .. nextSession)
end)
function save.shown() return savedKinds[game.gamemode()] end

-- Tells at the end of which laps the player's stops are planned, or else his place on the grid.
local function raceHelp()
    local stops, place = weekend.stops(), raceweekend.qualifying_result(2)
    if #stops == 0 then return place and tr("session.race.place", place) or tr("session.race.help") end
    return tr(#stops == 1 and "session.race.stop" or "session.race.stops", table.concat(stops, ", "))
end

local function rows()
    local list = {}
    for session = done + 1, raceweekend.session_race do
        table.insert(list, menu.action(weekend.sessionKeys[session], function() weekend.begin(session) end))
        list[#list].session = session
        if session == raceweekend.session_race then list[#list].help = raceHelp end
    end
    table.insert(list, weekend.garage)
    if raceweekend.strategy_available() then table.insert(list, menu.link("weekend.strategy", "strategy")) end
    table.insert(list, save)
    table.insert(list, weekend.quit)
    return list
end

local function lengthOf(session)
    if minutes[session] then return tr("weekend.minutes", minutes[session]) end
    if session == raceweekend.session_qualifying then return tr("weekend.rounds") end
    return tr("weekend.laps", raceweekend.race_lapcount())
end

local function drawProgramme(row)
    local x, y, width = weekend.picture.x, style.top, weekend.picture.width
    style.panel(x, y, width, weekend.picture.height + 2)
    y = y + 8
    for session, day in ipairs(days) do
        if day ~= days[session - 1] then
            style.text(style.capitals(tr(day)), x + 12, y + 3, style.strong, style.amber)
            y = y + 23
        end
        local shade = session <= done and style.dim or session == row.session and style.white or style.grey
        if session <= done then style.tick(x + 10, y, style.green) end
        if session == row.session then style.arrow("right", x + 14, y + 2, style.orange) end
        style.text(tr(weekend.sessionKeys[session]), x + 30, y + 2, style.small, shade)
        style.text(lengthOf(session), x + width - 12, y + 2, style.small, shade, "right")
        style.rule(x + 12, y + 18, width - 24)
        y = y + 19
    end
end

-- The conditions of this weekend, whatever the player's options say now.
local function drawConditions()
    local x, y, width = weekend.picture.x, style.top + weekend.picture.height + 10, weekend.picture.width
    y = weekend.drawPlace(x, y, width, style.bottom - y - 2)
    local level, gearbox, usesFuel = raceweekend.conditions()
    x, width = x + 12, width - 24
    y = style.figure(tr(setup.difficulty.key), setup.nameIn(setup.levels, level), x, y, width)
    y = style.figure(tr(setup.gearbox.key), setup.nameIn(setup.gearboxes, gearbox), x, y, width)
    style.figure(tr(setup.fuel.key), tr(usesFuel and "choice.on" or "choice.off"), x, y, width)
end

menu.screen {
    node = "sessions",
    title = "weekend.programme",
    back = false,
    rows = rows,
    width = 216,
    enter = function() done, shared.picture = raceweekend.current_session(), nil end,
    update = function() weekend.follow("sessions") end,
    draw = function(row)
        drawProgramme(row)
        drawConditions()
        setup.drawDriverAt(style.left, 216)
    end,
}
