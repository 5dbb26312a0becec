-- What the screens over an online race know of it. They need racing.lua too.
netrace = {}

local starting, running, finished = 2, 3, 5  -- of the first word of community.netstate()

-- Also while the grid's screen fades at the start.
function netrace.isStarting()
    local state = community.netstate()
    return state == starting or state == running
end

-- Nobody has the host's part in a race that he has left.
function netrace.hasHost()
    for _, player in ipairs(community.players() or {}) do
        if player.master then return true end
    end
    return false
end

function netrace.isMaster()
    local own = (community.players() or {})[1]
    return own and own.master
end

-- The node that fits the race as it stands.
function netrace.node()
    local state = community.netstate()
    if state == finished then return "results" end
    if racing.hasLostConnection() then return "lost" end
    return state == running and "idle" or "grid"
end

-- The mode shows "press select to start" and other plain read-outs on the grid, which a menu says better.
function netrace.hideReadouts(bottom)
    style.box(0, 0, style.size, bottom, style.night)
    style.gradient(0, bottom, style.size, 24, style.night, style.clear)
end

-- Players may leave before the results: their names are kept here, by those of their cars' drivers.
function netrace.names()
    shared.netNames = shared.netNames or {}
    for _, player in ipairs(community.players() or {}) do
        if player.driver then shared.netNames[player.driver] = player end
    end
    return shared.netNames
end

-- Goes to the node that fits, unless it is one of these. A race that has ended ends the graph.
function netrace.stayAt(...)
    if racing.hasEnded() then return menu.finish() end
    local wanted = netrace.node()
    for _, node in ipairs { ... } do
        if node == wanted then return end
    end
    menu.go(wanted)
end

function netrace.quit()
    pause.event(pause.quit)
    menu.finish()
end

-- Only the master has the race as it really stands.
function netrace.leave(othersAreRacing)
    if othersAreRacing and netrace.isMaster() then menu.ask("online.ask.master", netrace.quit) else netrace.quit() end
end
