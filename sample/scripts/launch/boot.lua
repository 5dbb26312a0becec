-- The boot script.
print("Ashdene sample disc")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
print(game.entrantcount() .. " cars on the grid of " .. game.trackinfo(game.track()).trackname)
