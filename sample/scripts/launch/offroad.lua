-- The player alone on the grid, with brakes that lock and a car that doesn't break.
dofile("LaunchScripts/language.lub")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
dofile("LaunchScripts/quickrace.lub")

game.entrantcount(1)
game.absbrakes(false)
game.damage(false)
j4exec.set_options_from_fe()
j4exec.create_game(game.gamemode())
frames(1800)
print("offroad: done")
j4exec.ShutDownGame()
