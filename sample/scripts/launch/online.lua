-- What the scripts that play online without menus share.
dofile("LaunchScripts/quickrace.lub")

online = {}

local function connect(role, name)
    net.initmode(role)
    j4frontend.load_online()
    j4exec.InitialiseGAS()
    j4exec.SetClientName(name)
    j4exec.ConnectGAS()
end

-- Opens the session "sample" and waits for this many members, itself included. Returns false if they haven't come.
function online.host(kind, members)
    connect(net.creator, "host")
    game.gamemode(kind)
    if j4exec.CreateSession("sample") == 0 then return false end

    net.minplayers(members)
    j4frontend.load("Frontend/Graphs/guests.grf")
    j4frontend.activate("guests")
    while j4frontend.frame(true) do j4frontend.end_frame() end
    j4frontend.delete("guests")
    if net.quit() then print("online: nobody has come") end
    return not net.quit()
end

-- Joins the first open session. Returns its kind, or 0.
function online.join()
    connect(net.joiner, "guest")
    return j4exec.ExpandSession("")
end

-- Runs this many frames of the game, if there is one. Returns false when it has ended.
function online.frames(count)
    for _ = 1, count do
        j4exec.MainLoopStart()
        local goesOn = j4exec.UpdateNetworkGame()
        j4exec.MainLoopEnd()
        if not goesOn then return false end
    end
    return true
end

-- Prints the game's report.
function online.finish()
    j4exec.ShutDownGame()
    j4exec.DisconnectGAS()
    j4exec.ShutdownGAS()
    j4frontend.unload_online()
end
