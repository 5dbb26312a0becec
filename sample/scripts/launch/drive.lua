-- Twenty seconds of the quick race, for whoever holds the controller.
dofile("LaunchScripts/quickrace.lub")
startGame()
print("drive: " .. game.entrantcount() .. " cars at " .. game.trackinfo(game.track()).trackname)
frames(1000)
print("drive: done")
j4exec.ShutDownGame()
