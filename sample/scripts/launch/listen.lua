-- Fifteen seconds alone on the track, to be heard: the engine idles, meets its limiter on the grid and goes through
-- its gears for whoever holds the throttle. Two seconds of silence follow.
dofile("LaunchScripts/quickrace.lub")
game.gamemode(game.mode_arcade_1p)
game.track(1)
game.entrantcount(1)
local driver, team = game.grid(1)
game.playerdriver(driver)
game.playerteam(team)
startGame()
frames(750)
j4exec.ShutDownGame()
for _ = 1, 100 do j4frontend.end_frame() end
print("listen: 750 frames")
