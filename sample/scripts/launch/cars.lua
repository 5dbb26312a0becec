-- Each team's car alone on the grid.
dofile("LaunchScripts/language.lub")
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")
dofile("LaunchScripts/quickrace.lub")
game.entrantcount(1)

for number = 1, game.teaminfo() do
    local team = game.teaminfo(number)
    print("car: " .. team.name)
    game.grid(1, team.driver1, team.name)
    game.playerdriver(team.driver1)
    game.playerteam(team.name)
    j4exec.set_options_from_fe()
    j4exec.create_game(game.gamemode())
    frames(60)
    j4exec.ShutDownGame()
end
