-- A race as television shows it: its start, and the field on its second lap. The arrows choose the car.
dofile("LaunchScripts/language.lub")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
dofile("LaunchScripts/quickrace.lub")
game.gamemode(game.mode_spectator)
game.racedistance(game.difficulty(), 0.1)
j4exec.set_options_from_fe()
j4exec.create_game(game.gamemode())
frames(600)
for _ = 1, 5000 do j4exec.UpdateLocalGame() end
frames(900)
j4exec.ShutDownGame()
print("tv: 1500 frames")
