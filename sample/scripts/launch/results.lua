-- One lap at ten times the speed, and its classification: the board turns to its second page by itself.
dofile("LaunchScripts/quickrace.lub")
game.gamemode(game.mode_spectator)
game.racedistance(game.difficulty(), 0.02) -- one of the track's 50 laps
startGame()
frames(900, 10)
j4exec.ShutDownGame()
print("results: 900 frames")
