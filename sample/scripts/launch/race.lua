-- A race of five laps without players and without a picture, as fast as the machine can. The report has its result.
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
game.gamemode(game.mode_spectator)
game.climate(game.sunny)
game.racedistance(game.difficulty(), 0.1) -- five of the track's 50 laps
j4exec.set_options_from_fe()
j4exec.create_game(game.gamemode())
for _ = 1, 50000 do j4exec.UpdateLocalGame() end -- steps after the finish do nothing
j4exec.ShutDownGame()
