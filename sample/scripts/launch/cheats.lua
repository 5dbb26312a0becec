-- A quick race that waits for the player to pause. The screen of the graph "cheats" then ends his race for him.
dofile("LaunchScripts/language.lub")
j4exec.realloc_lua_heap(5 * 1024 * 1024)
j4frontend.supercontroller(true)
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
dofile("LaunchScripts/quickrace.lub")
j4exec.set_options_from_fe()
j4exec.create_game(game.gamemode())

j4frontend.load("Frontend/Graphs/cheats.grf")
j4frontend.activate("cheats")
while frames(1) do end
j4frontend.delete("cheats")
j4exec.ShutDownGame()
