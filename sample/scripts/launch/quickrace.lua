-- Loads the game and sets up three sunny laps for one player, from ninth place. Scripts that run this one can also use
-- the functions below.
dofile("LaunchScripts/language.lub")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
for _ = 1, 12 do j4frontend.end_frame() end -- controllers are found within some frames

game.gamemode(game.mode_custom_race_1p)
game.climate(game.sunny)
game.lapcount(3)
game.playercount(1)
game.gearbox(game.gearsautomatic)
local driver, team = game.grid(9)
game.playerdriver(driver)
game.playerteam(team)

-- Starts the game that is set up. `options` may name a file whose options take the place of `game`'s.
function startGame(options)
    j4exec.set_options_from_fe()
    if options then j4exec.set_options_from_xml(options) end
    j4exec.create_game(game.gamemode())
end

-- Runs this many frames of the game, each of one step unless `steps` says otherwise. Returns false when it has ended.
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
