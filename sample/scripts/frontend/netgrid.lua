-- include: racing netrace netplay
-- The screen over the grid of an online race: which players are there, and which are ready. The game mode itself
-- handles the host's cross button.
local tr = style.tr
local election = 6  -- the first word of community.netstate()
local players, own = {}, {}
local isHeir = false  -- the host has left, and the player has taken his place

local function allAreSeated()
    for _, player in ipairs(players) do
        if not player.slot then return false end
    end
    return true
end

-- Whether the race has begun without this player. The host is ready only when he starts the race, and he needn't wait
-- for players who are still loading.
local function isTooLate()
    for _, player in ipairs(players) do
        if player.master and player.ready then return not own.slot end
    end
    return false
end

-- Whether this player may start the race, if need be without players who haven't arrived in time.
local function isUpToPlayer() return pause.option_enabled(pause.skip_to_race) end

local function awaited()
    if netrace.isStarting() then return "online.grid.starting" end
    if community.netstate() == election then return "online.grid.election" end
    if isTooLate() then return "online.grid.late" end
    if isUpToPlayer() then
        return not allAreSeated() and "online.grid.without" or isHeir and "online.grid.heir" or "online.grid.yours"
    end
    return allAreSeated() and not own.master and "online.wait.start" or "online.grid.loading"
end

local function stateOf(player)
    if isTooLate() then return player.slot and "online.grid.racing" or "online.grid.waiting" end
    return player.ready and "online.grid.ready" or player.slot and "online.grid.there" or "online.grid.away"
end

local told

local function tellTheLog()
    if awaited() ~= told then print("grid: " .. tr(awaited())) end
    told = awaited()
end

local function rowHeight() return #players > 8 and 15 or 22 end

local function drawBand() netrace.hideReadouts(style.top + math.max(#players * rowHeight(), 44) + 6) end

local function drawPlayers()
    local x, width, y = style.left, style.listWidth, style.top - 2
    for _, player in ipairs(players) do
        style.text(player.slot and tostring(player.slot) or "-", x + 12, y, style.small, style.amber, "right")
        if player.team then style.teamColours(player.team, x + 20, y + 1, 12) end
        style.text(netplay.fitted(player.name, style.small, 128), x + 44, y, style.small,
            player.own and style.yellow or style.white)
        style.text(tr(stateOf(player)), x + width, y, style.small, player.ready and style.green or style.grey, "right")
        y = y + rowHeight()
        style.rule(x, y - (rowHeight() - 14) / 2 - 1, width)
    end
    local middle = style.sideLeft + style.sideWidth / 2
    style.text(tr(awaited()), middle, style.top, style.small, isUpToPlayer() and style.green, "centre", style.sideWidth)
    style.busy(middle - 28, style.top + 24)
end

menu.screen {
    node = "grid",
    title = "online.grid",
    help = function() return game.trackinfo(game.track()).trackname end,
    prompts = function()
        return isUpToPlayer() and { "cross", "race.start", "start", "online.menu" } or { "start", "online.menu" }
    end,
    press = function(button)
        if button == "start" then menu.go("menu") end
        return true
    end,
    type = netrace.explainTyping,
    enter = function()
        local from = shared.cameFrom.grid
        if from == "results" or from == "idle" then pause.event(pause.continue) end  -- the race's views begin anew
    end,
    update = function()
        netrace.names()
        players = community.players() or {}
        isHeir = isHeir or own.master == false and players[1] and players[1].master
        own = players[1] or {}
        table.sort(players, function(a, b) return (a.slot or 99) < (b.slot or 99) end)
        tellTheLog()
        netrace.stayAt("grid")
    end,
    overRace = true,
    veil = drawBand,
    draw = function()
        drawPlayers()
        netrace.drawTypingHint()
    end,
}
