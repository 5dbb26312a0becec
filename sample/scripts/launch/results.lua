-- One lap, ten times as fast, and its classification: the board turns to its second page by itself.
dofile("LaunchScripts/language.lub")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
dofile("LaunchScripts/quickrace.lub")
game.gamemode(game.mode_spectator)
game.racedistance(game.difficulty(), 0.02) -- one of the track's 50 laps
j4exec.set_options_from_fe()
j4exec.create_game(game.gamemode())
frames(900, 10)
j4exec.ShutDownGame()
print("results: 900 frames")
