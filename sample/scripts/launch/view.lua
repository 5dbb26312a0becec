-- A sunny lap in the field at ten times the speed, with the AI driving the player's car. Then the grid in the other
-- kinds of weather, and on an arcade race's evening.
dofile("LaunchScripts/quickrace.lub")

local function show(kind, count, steps)
    j4exec.create_game(kind)
    frames(count, steps)
    j4exec.ShutDownGame()
end

j4exec.set_options_from_fe()
j4exec.set_options_from_xml("view")
show(game.mode_custom_race_1p, 500, 10)

for _, climate in ipairs { game.overcast, game.lightrain, game.heavyrain } do
    game.climate(climate)
    j4exec.set_options_from_fe()
    show(game.mode_custom_race_1p, 50)
end

game.climate(game.sunny)
game.gamemode(game.mode_arcade_1p)
j4exec.set_options_from_fe()
show(game.mode_arcade_1p, 50)
print("view: done")
