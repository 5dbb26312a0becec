-- Two starts from ninth place with the AI driving the player's car: in the sun, and in heavy rain.
dofile("LaunchScripts/quickrace.lub")

for _, race in ipairs { { "sunny", "dry" }, { "heavy rain", "wet" } } do
    print("effects: " .. race[1])
    startGame(race[2])
    frames(700)
    j4exec.ShutDownGame()
end
print("effects: done")
