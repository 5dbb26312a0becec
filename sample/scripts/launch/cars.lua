-- Each team's car alone on the grid.
dofile("LaunchScripts/quickrace.lub")
game.entrantcount(1)

for number = 1, game.teaminfo() do
    local team = game.teaminfo(number)
    print("car: " .. team.name)
    game.grid(1, team.driver1, team.name)
    game.playerdriver(team.driver1)
    game.playerteam(team.name)
    startGame()
    frames(60)
    j4exec.ShutDownGame()
end
