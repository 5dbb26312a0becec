-- One car alone for three laps, without a picture. The report has its times.
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
game.gamemode(game.mode_spectator)
game.climate(game.sunny)
game.entrantcount(1)
game.racedistance(game.difficulty(), 0.06) -- three of the track's 50 laps
j4exec.set_options_from_fe()
j4exec.create_game(game.gamemode())
for _ = 1, 50000 do j4exec.UpdateLocalGame() end -- steps after the finish do nothing
j4exec.ShutDownGame()
