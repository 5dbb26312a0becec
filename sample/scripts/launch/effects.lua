-- Two starts from ninth place with the AI driving the player's car: in the sun, and in heavy rain.
dofile("LaunchScripts/language.lub")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
dofile("LaunchScripts/quickrace.lub")

for _, race in ipairs { { "sunny", "dry" }, { "heavy rain", "wet" } } do
    print("effects: " .. race[1])
    j4exec.set_options_from_fe()
    j4exec.set_options_from_xml(race[2])
    j4exec.create_game(game.mode_custom_race_1p)
    frames(700)
    j4exec.ShutDownGame()
end
print("effects: done")
