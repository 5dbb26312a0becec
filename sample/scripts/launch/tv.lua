-- A race as television shows it: its start, and the field on its second lap. The arrows choose the car.
dofile("LaunchScripts/quickrace.lub")
game.gamemode(game.mode_spectator)
game.racedistance(game.difficulty(), 0.1)
startGame()
frames(600)
for _ = 1, 5000 do j4exec.UpdateLocalGame() end
frames(900)
j4exec.ShutDownGame()
print("tv: 1500 frames")
