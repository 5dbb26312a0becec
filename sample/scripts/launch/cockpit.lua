-- A sunny lap from ninth place with the AI driving the player's car, to be watched from any of its cameras.
dofile("LaunchScripts/quickrace.lub")
startGame("cockpit")
frames(5000)
print("cockpit: done")
j4exec.ShutDownGame()
