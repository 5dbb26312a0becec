-- The boot script, as on a disc without the online module: nothing that is pressed can reach the network.
j4frontend.load_online = function() end
dofile("LaunchScripts/e3boot.lub")
