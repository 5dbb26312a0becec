-- include: setup netplay
-- The members of a session wait here until its host starts it.
local tr = style.tr
local session = { name = "", track = 1, places = 0 }  -- shown if the connection is lost as the screen opens
local players

local function isHost() return players[1] and players[1].master end
local function isRace() return netplay.isRace(session.kind) end
local function canStart() return #players > 1 or not isRace() end

-- The other players get the cars of other teams for as long as there are any.
local function fillRaceGrid()
    local cars = { { driver = game.playerdriver(), team = game.playerteam() } }
    local all = setup.cars()
    for pass = 1, 3 do
        for number, car in ipairs(all) do
            local turn = car.team == game.playerteam() and 3 or 2 - number % 2
            if turn == pass and car.driver ~= game.playerdriver() then table.insert(cars, car) end
        end
    end
    for slot, car in ipairs(cars) do game.grid(slot, car.driver, car.team) end
    game.entrantcount(#cars)
end

local function goToGame(role)
    net.initmode(role)
    game.playercount(1)
    if isRace() then fillRaceGrid() else setup.fillGrid(1, nil, true) end
    menu.awaitsLoadedGame(1)
    menu.finish(session.kind)
end

local rows = {
    menu.with(menu.action("race.start", function() goToGame(net.creator) end), {
        shown = isHost,
        enabled = canStart,
        help = function() return tr(isRace() and "online.start.race" or "online.start.attack") end,
    }),
    menu.with(menu.with({}, netplay.car), { shown = function() return isHost() or not isRace() end }),
}

local wasHost, isGoing

local function racestate()
    for _, listed in ipairs(community.sessions() or {}) do
        if listed.name == session.name then return listed.racestate end
    end
    return ""
end

local function watch()
    netplay.watchConnection()
    if isGoing or not community.session() then return end
    local count = #players
    players = community.players()
    if #players > count then sfx.play(sfx.select) end
    if wasHost ~= isHost() then
        menu.refresh()
        if isHost() then
            if isRace() then netplay.adoptRace(racestate()) end
            menu.tell("online.lobby.heir")
        end
    end
    if community.status() == "started" and not graph.transition() then
        isGoing = true
        goToGame(net.joiner)
    end
end

local function drawPlayers()
    local top = style.top + style.rowHeight * ((rows[1].shown() and 1 or 0) + (rows[2].shown() and 1 or 0))
    local isCrowded = #players > 10
    local height, face = isCrowded and 13 or 24, isCrowded and style.small or style.plain
    local x, width = style.left + 10, style.listWidth - 20
    if top > style.top then top = top + 4 end
    style.panel(style.left, top, style.listWidth, style.bottom - top - 2)
    style.text(tr("online.players", #players, session.places), x, top + 5, style.small, style.amber)
    style.text(tr("online.ping"), x + width, top + 5, style.small, style.amber, "right")
    for number, player in ipairs(players) do
        local y = top + (isCrowded and 20 or 28) + (number - 1) * height
        local tag = player.master and tr("online.tag.host") or ""
        local name = netplay.fitted(player.name, face, width - 56 - style.width(tag, style.small))
        local smallY = y + (isCrowded and 0 or 3)
        style.text(name, x, y, face, player.own and style.yellow or style.white)
        style.text(tag, x + style.width(name, face) + 6, smallY, style.small, style.orange)
        style.text(player.ping .. " ms", x + width, smallY, style.small,
            player.ping < 100 and style.green or player.ping < 250 and style.amber or style.red, "right")
        if not isCrowded then style.rule(x, y + height - 4, width) end
    end
end

local function drawSession()
    local x, y, width = netplay.drawCircuit(session.track)
    y = style.figure(tr("online.session"), netplay.fitted(session.name, style.small, 140), x, y, width)
    y = style.figure(tr("online.kind"), netplay.kindName(session.kind), x, y, width)
    y = netplay.drawOwnAddress(x, netplay.drawRace(racestate(), x, y, width), width) + 4
    local waitsFor = not isHost() and "online.wait.start" or not canStart() and "online.wait.players"
    style.text(tr(waitsFor or "online.canstart"), x + width / 2, y, style.small, not waitsFor and style.green, "centre",
        width)
    if waitsFor then style.busy(x + width / 2 - 28, y + 20) end
end

netplay.screen({
    node = "lobby",
    title = "online.lobby",
    studio = "none",
    help = "online.lobby.help",
    rows = rows,
    enter = function()
        session, players = community.session() or session, community.players()
        wasHost, isGoing = isHost(), false
        if isHost() and isRace() then netplay.describeRace() end
    end,
    back = function()
        community.leave()
        menu.go("sessions", true)
    end,
    draw = function()
        drawSession()
        drawPlayers()
    end,
}, watch)
