-- After season.lub: sets up three sunny laps for one player, from ninth place. Whoever runs it gets `frames` too.
for _ = 1, 12 do j4frontend.end_frame() end -- controllers are found within some frames

game.gamemode(game.mode_custom_race_1p)
game.climate(game.sunny)
game.lapcount(3)
game.playercount(1)
game.gearbox(game.gearsautomatic)
local driver, team = game.grid(9)
game.playerdriver(driver)
game.playerteam(team)

-- So many frames of the running game, each of one step unless more are asked for. False when it has ended.
function frames(count, steps)
    for _ = 1, count do
        j4exec.MainLoopStart()
        local goesOn = j4exec.UpdateLocalGame()
        for _ = 2, steps or 1 do j4exec.UpdateLocalGame() end
        j4frontend.frame(false)
        j4exec.MainLoopEnd()
        if not goesOn then return false end
    end
    return true
end

-- Adds a player, from tenth place.
function secondPlayer()
    local driver, team = game.grid(10)
    game.playercount(2)
    game.playercurrent(2)
    game.playerdriver(driver)
    game.playerteam(team)
    game.playercurrent(1)
end
