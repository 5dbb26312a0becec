-- Hosts a time attack of three minutes for itself and one game that runs join.lub. The AI drives in both.
dofile("LaunchScripts/online.lub")

net.tatimelimit(3)
if online.host(game.mode_net_timeattack, 2) then
    j4exec.set_options_from_xml("host")
    j4exec.create_timeattacknet()
    online.frames(9500)
end
online.finish()
