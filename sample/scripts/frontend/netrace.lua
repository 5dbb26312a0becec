-- What the screens over an online race know of it. It needs racing.lua.
netrace = {}

local starting, running, finished = 2, 3, 5  -- values of the first word of community.netstate()

-- Still true when the race runs, while the grid's screen fades.
function netrace.isStarting()
    local state = community.netstate()
    return state == starting or state == running
end

-- Once the host has left a running race, nobody takes his place.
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

-- Hides "press select to start" and the mode's other plain read-outs on the grid, which the menus word better.
function netrace.hideReadouts(bottom)
    style.box(0, 0, style.size, bottom, style.night)
    style.gradient(0, bottom, style.size, 24, style.night, style.clear)
end

local hintSeconds, hintEnds = 6, 0

-- Says for a while why the keyboard doesn't drive. Screens call this when a character is typed.
function netrace.explainTyping() hintEnds = os.clock() + hintSeconds end

function netrace.drawTypingHint()
    if os.clock() >= hintEnds then return end
    local top = style.bottom - 34
    style.box(0, top, style.size, 28, style.panelDark)
    racing.drawTypingHint(top)
end

-- Players by the names of their cars' drivers. Players who leave before the results are kept here.
function netrace.names()
    shared.netNames = shared.netNames or {}
    for _, player in ipairs(community.players() or {}) do
        if player.driver then shared.netNames[player.driver] = player end
    end
    return shared.netNames
end

-- Goes to the node that fits the race, unless that is one of the arguments. If the race has ended, the graph ends.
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

-- Asks the host first if others are racing: only he has the race as it really stands.
function netrace.leave(othersAreRacing)
    if othersAreRacing and netrace.isMaster() then menu.ask("online.ask.master", netrace.quit) else netrace.quit() end
end
