-- Hosts a race of one lap for itself and one game that runs join.lub. The AI drives both cars.
dofile("LaunchScripts/online.lub")

if online.host(game.mode_net_simulation, 2) then
    j4exec.set_options_from_fe()
    j4exec.set_options_from_xml("host")
    j4exec.create_simulationnet()
    online.frames(7000)
end
online.finish()
