-- include: setup netplay
-- A server's sessions and best times, and the choices for a new session.
local tr = style.tr
local listSeconds = 0.25  -- between two updates from the server's lists

local function enter(text)
    netplay.wait(text, function() return community.status() ~= "busy" end, function()
        if community.session() then
            menu.go("lobby")
        elseif netplay.isConnected() then
            netplay.tellRefusal()
        end
    end, community.leave)
end

-- ---- A new session

local storedKind = menu.stored("online kind", game.mode_net_simulation)
local minutes = menu.stored("online minutes", 10)
local rules = menu.stored("online rules", 1)
local storedName = menu.stored("online session")

local function kind(value)
    if not value then return storedKind() end
    storedKind(value)
    menu.refresh(true)
end

local function sessionName(text)
    if text then storedName(text) end
    return tostring(storedName() or tr("online.session.of", community.name()))
end

local function create()
    game.gamemode(kind())
    net.tatimelimit(minutes())
    community.create(sessionName(), rules() == 1)
    enter("online.wait.create")
end

local function forRace(row, isWanted)
    return menu.with(menu.with({}, row), { shown = function() return netplay.isRace(kind()) == isWanted end })
end

local newSession = {
    title = "online.new",
    studio = "none",
    rows = {
        menu.action("online.create", create),
        menu.with(menu.text("online.session", sessionName, { longest = 31 }),
            { value = function() return netplay.fitted(sessionName(), style.plain, 140) end }),
        menu.choice("online.kind", kind, netplay.kinds),
        netplay.trackRow(game.track),
        forRace(setup.laps, true),
        forRace(setup.weather, true),
        forRace(menu.number("online.minutes", minutes, 1, 60), false),
        forRace(menu.choice("online.rules", rules, { 0, "choice.off", 1, "choice.on" }), false),
    },
    draw = function()
        local x, y, width = netplay.drawCircuit(game.track())
        style.paragraph(tr(netplay.isRace(kind()) and "online.race.about" or "online.attack.about"), x, y + 2, width,
            style.small, style.grey)
    end,
}

-- ---- Best times

local bestTrack, bestTimes

local function trackOfTimes(number)
    if number then bestTrack, bestTimes = number, nil end
    return bestTrack
end

local function drawBestTimes()
    local x, y, width = style.left + 10, style.top + 42, style.listWidth - 20
    netplay.drawCircuit(bestTrack)
    style.lowerPanel(style.left, y, style.listWidth)
    if not bestTimes then return style.busy(x + width / 2 - 28, y + 20) end
    if #bestTimes == 0 then style.paragraph(tr("online.best.none"), x, y, width, style.small, style.grey) end
    for place, best in ipairs(bestTimes) do
        style.text(tostring(place), x + 14, y + 4, style.plain, style.amber, "right")
        style.text(netplay.fitted(best.name, style.plain, 132), x + 24, y + 4, style.plain)
        style.text(netplay.lapTime(best.time), x + width, y + 4, style.plain, place == 1 and style.yellow, "right")
        style.rule(x, y + 26, width)
        y = y + 28
    end
end

local bestTimesPage = {
    title = "online.best",
    studio = "none",
    rows = { menu.with(netplay.trackRow(trackOfTimes), { help = "online.best.help" }) },
    enter = function() trackOfTimes(game.track()) end,
    update = function() bestTimes = community.besttimes(bestTrack) end,
    draw = drawBestTimes,
}

-- ---- The list

local sessions, chosen, sinceLook = {}, nil, 0
local isCursorMoved = false  -- by the player

local function rowOf(session)
    return {
        session = session,
        name = session.name,
        text = netplay.fitted(style.capitals(session.name), style.strong, 146),
        help = session.open and "online.enter.help" or "online.refused.closed",
        icon = function(x, y) style.flag(game.trackinfo(session.track).country, x, y) end,
        value = function() return session.members .. "/" .. session.places end,
        choose = function()
            community.join(session.name)
            enter("online.wait.enter")
        end,
    }
end

local fixedRows = {
    menu.action("online.new", function() menu.open(newSession) end),
    menu.action("online.best", function() menu.open(bestTimesPage) end),
}

local function rows()
    local list = {}
    for number, session in ipairs(sessions) do list[number] = rowOf(session) end
    for _, row in ipairs(fixedRows) do table.insert(list, row) end
    return list
end

local function describe(list)
    local words = {}
    for number, session in ipairs(list) do
        words[number] = table.concat({ session.name, session.members, tostring(session.open), session.racestate }, "\n")
    end
    return table.concat(words, "\n")
end

-- The cursor waits on the first session that the player can join, or else on "New session". Once the player has moved
-- it, it stays on its row for as long as that row exists, while others come and go.
local function isFirst(row)
    if chosen then return row == chosen or row.name and row.name == chosen.name end
    local session = row.session
    return session and session.open and session.members < session.places or row == fixedRows[1]
end

local function isStillThere(row, list)
    for _, session in ipairs(list) do
        if session.name == row.name then return true end
    end
    return not row.session
end

local function followList(seconds)
    sinceLook = sinceLook + seconds
    if sinceLook < listSeconds then return end
    sinceLook = 0
    local list = community.sessions()
    if not list or describe(list) == describe(sessions) then return end
    local row = menu.row()
    sessions, isCursorMoved = list, isCursorMoved and isStillThere(row, list)
    chosen = isCursorMoved and row or nil
    menu.refresh()
end

-- A time attack's host reports the time that is left, then the best time and its driver. Any client may have written
-- the text.
local function drawRaceState(text, x, y, width)
    local left, best, name = text:match("^(%d%d?%d?%d?)%.%d*;(%d+%.%d*);([^;]*);")
    if not left then return y end
    y = style.figure(tr("online.left"), ("%d:%02d"):format(math.floor(left / 60), left % 60), x, y, width)
    if name == "" or #best > 11 then return y end
    return style.figure(netplay.fitted(name, style.small, 120), netplay.lapTime(tonumber(best)), x, y, width)
end

local function drawSession(session)
    local x, y, width = netplay.drawCircuit(session.track)
    local state = not session.open and "online.state.closed" or session.members >= session.places
        and "online.state.full" or "online.state.open"
    y = style.figure(netplay.kindName(session.kind), tr(state), x, y, width)
    y = netplay.drawRace(session.racestate, x, drawRaceState(session.racestate, x, y, width), width) + 5
    for number, line in ipairs(style.lines(session.welcome, width, style.small)) do
        if y + 16 * number > style.bottom - 4 then return end
        style.text(netplay.fitted(line, style.small, width), x, y + 16 * (number - 1), style.small, style.grey)
    end
end

local function drawCard(row)
    if row.session then return drawSession(row.session) end
    local x, y, width = netplay.drawCircuit(game.track())
    y = style.figure(tr("online.you"), netplay.fitted(community.name(), style.small, 110), x, y, width)
    y = netplay.drawOwnAddress(x, y, width)
    y = style.figure(tr("online.sessions"), #sessions, x, y, width)
    if #sessions == 0 then style.paragraph(tr("online.none"), x, y + 5, width, style.small, style.grey) end
end

netplay.screen({
    node = "sessions",
    title = "online.sessions",
    studio = "none",
    back = "logon",
    rows = rows,
    first = isFirst,
    press = function(button) isCursorMoved = isCursorMoved or button == "up" or button == "down" end,
    enter = function() sessions = community.sessions() or {} end,
    leave = function() chosen, isCursorMoved = nil, false end,
    focus = function()
        if menu.awaitsLoadedGame() and netplay.isConnected() then menu.tell("online.nogame") end
        menu.awaitsLoadedGame(false)
    end,
    update = followList,
    draw = drawCard,
}, netplay.watchConnection)
