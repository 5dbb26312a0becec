-- A quick race that waits for the player to pause. The screen of the graph "cheats" then ends the race for him.
j4exec.realloc_lua_heap(5 * 1024 * 1024)
j4frontend.supercontroller(true)
dofile("LaunchScripts/quickrace.lub")
startGame()

j4frontend.load("Frontend/Graphs/cheats.grf")
j4frontend.activate("cheats")
while frames(1) do end
j4frontend.delete("cheats")
j4exec.ShutDownGame()
