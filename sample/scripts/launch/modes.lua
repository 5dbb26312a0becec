-- Runs a minute of every kind of game and shows the last second of it. Each game prints its report.
dofile("LaunchScripts/quickrace.lub")

local function play(kind)
    j4exec.create_game(kind)
    for _ = 1, 2950 do j4exec.UpdateLocalGame() end
    frames(50)
    j4exec.ShutDownGame()
end

local function playEach(kinds)
    for _, kind in ipairs(kinds) do
        game.gamemode(kind)
        j4exec.set_options_from_fe()
        play(kind)
    end
end

j4exec.initialise_season_tracking_2004()
playEach { game.mode_arcade_1p, game.mode_arcade_1p_season, game.mode_custom_race_1p, game.mode_spectator,
    game.mode_demonstration, game.mode_raceweekend, game.mode_raceweekend_season, game.mode_testdrive }

secondPlayer()
playEach { game.mode_arcade_2p, game.mode_arcade_2p_duel, game.mode_custom_race_2p, game.mode_hotseat }
game.playercount(1)

j4exec.set_options_from_xml("sample")
play(game.mode_custom_race_1p)

j4exec.create_game(game.mode_tutorial)
print("modes: a tutorial goes on: " .. tostring(j4exec.UpdateLocalGame()))
