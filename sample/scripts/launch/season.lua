-- Sets the game up for a season: both drivers of the season's teams on the grid, in the order of the teams.
local slot = 0
for number = 1, game.teaminfo() do
    local team = game.teaminfo(number)
    if team.type == "current" then
        for _, driver in ipairs { team.driver1, team.driver2 } do
            slot = slot + 1
            game.grid(slot, driver, team.name)
        end
    end
end
game.entrantcount(slot)
game.difficulty(game.rookie)
game.track(1)
