-- Takes part in the first open session, such as that of host.lub or hostta.lub.
dofile("LaunchScripts/online.lub")

local kinds = {
    [game.mode_net_simulation] = { join = j4exec.join_simulationnet, frames = 7000 },
    [game.mode_net_timeattack] = { join = j4exec.join_timeattacknet, frames = 9500 },
}

local kind = kinds[online.join()]
if kind then
    j4exec.set_options_from_fe()
    kind.join()
    online.frames(kind.frames)
end
online.finish()
