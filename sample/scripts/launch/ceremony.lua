-- The walk along the grid, and the beginning of the podium's ceremony.
dofile("LaunchScripts/quickrace.lub")
game.gamemode(game.mode_spectator)
startGame()

game.start_GridWalk()
frames(400)
game.stop_GridWalk()
print("ceremony: grid walk 400 frames")
frames(50)

game.start_Podium()
frames(500)
game.stop_Podium()
print("ceremony: podium 500 frames")
j4exec.ShutDownGame()
