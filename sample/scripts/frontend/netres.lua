-- include: racing placings netrace netplay
-- The classification of an online race. It grows while others are still racing. Then the host may take everybody back
-- to the grid.
local tr = style.tr
local rows, names, ownPlace, stillRacing = {}, {}, nil, 0
local deafSeconds, openedAt = 1, 0  -- cross is the throttle too

local function look()
    community.update()  -- a mode that has ended no longer does this
    rows, names = pause.arcade_results(), netrace.names()
    local isPlaced = {}
    for place, row in ipairs(rows) do
        isPlaced[row.driver or ""] = true
        if names[row.driver] and names[row.driver].own then ownPlace = place end
    end
    stillRacing = 0
    for _, player in ipairs(racing.hasLostConnection() and {} or community.players() or {}) do
        if player.driver and not isPlaced[player.driver] then stillRacing = stillRacing + 1 end
    end
end

local function isHostThere() return not racing.hasLostConnection() and netrace.hasHost() end

local function awaitsHost() return isHostThere() and not netrace.isMaster() end

local function canRaceAgain() return pause.option_enabled(pause.restart) end

local function raceAgain() pause.event(pause.restart) end

local function drawPlayer(row, x, y, shade)
    style.text(netplay.fitted(row.driver or "-", style.small, 190), x, y + 1, style.small, shade)
end

local columns = {
    { title = "results.place", x = 54, align = "right", field = "position" },
    { title = "online.player", x = 72, draw = drawPlayer },
    { title = "race.team", x = 276, draw = placings.drawTeam },
    { title = "results.time", x = 480, align = "right", draw = function(...) placings.drawTime(rows[1], ...) end },
}

local page = {
    node = "results",
    title = "results.title",
    overRace = true,
    help = function()
        if stillRacing > 0 then return tr("online.results.racing", stillRacing) end
        if not isHostThere() then return tr("online.lost.host") end
        if awaitsHost() then return tr("online.results.wait") end
        return tr("results.help", ownPlace or #rows, #rows, game.trackinfo(game.track()).trackname)
    end,
    prompts = function()
        if canRaceAgain() then return { "cross", "online.again", "triangle", "online.leave" } end
        return awaitsHost() and { "triangle", "online.leave" } or { "cross", "pause.continue" }
    end,
    enter = look,
    update = function()
        look()
        netrace.stayAt("results")
    end,
    focus = function()
        openedAt = os.clock()
        for _, row in ipairs(rows) do
            print("results: " .. row.position .. " " .. (row.driver or "-"))
        end
    end,
    press = function(button)
        if os.clock() - openedAt < deafSeconds then return true end
        if button == "cross" and canRaceAgain() then
            sfx.play(sfx.accept)
            if stillRacing > 0 then menu.ask("online.ask.again", raceAgain) else raceAgain() end
        elseif button == "triangle" or button == "cross" and not awaitsHost() then
            sfx.play(sfx.accept)
            netrace.leave(stillRacing > 0)
        end
        return true
    end,
    draw = function() style.table(columns, rows, ownPlace) end,
}

menu.screen(page)
