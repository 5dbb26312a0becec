-- The boot script: a quick race, until the player quits.
print("Ashdene sample disc")
dofile("LaunchScripts/language.lub")
local mainPicture = 4
j4exec.Start_Loading(mainPicture)
j4exec.load_persistant_data()
j4exec.Stop_Loading()

dofile("LaunchScripts/season.lub")
dofile("LaunchScripts/quickrace.lub")
print(game.entrantcount() .. " cars on the grid of " .. game.trackinfo(game.track()).trackname)

j4exec.Start_Loading()
j4exec.set_options_from_fe()
j4exec.create_game(game.gamemode())
j4exec.Stop_Loading()

while frames(1) do end
j4exec.ShutDownGame()
