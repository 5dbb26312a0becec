-- The player alone on the grid, with brakes that lock and a car that doesn't break.
dofile("LaunchScripts/quickrace.lub")

game.grid(1, game.grid(9))
game.entrantcount(1)
game.absbrakes(game.difficulty(), false)
game.damage(game.difficulty(), false)
startGame()
frames(1800)
print("offroad: done")
j4exec.ShutDownGame()
