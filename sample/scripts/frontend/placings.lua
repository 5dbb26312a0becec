-- The cells of a classification, for the rows of pause.arcade_results.
placings = {}

-- By the drivers' names that the results give.
local countries = {}
for number = 1, game.driverinfo() do
    local driver = game.driverinfo(number)
    countries[driver.initname] = world.drivers[driver.name].country
end
if game.career_mode() then countries[careerplayer.playerDriver():initName()] = careerplayer.playerNationality() end

function placings.drawDriver(row, x, y, shade)
    if not row.driver then return end
    style.flag(countries[row.driver], x, y + 2)
    style.text(row.driver, x + 24, y + 1, style.small, shade)
end

function placings.drawTeam(row, x, y, shade)
    if not row.team then return end
    style.teamColours(row.team, x, y + 2, 12)
    style.text(world.teams[row.team].name, x + 24, y + 1, style.small, shade)
end

local function timeText(winner, row)
    if not row.finished then return style.tr("results.out") end
    local lapsDown = winner.laps - row.laps
    return lapsDown > 0 and style.lapsDown(lapsDown) or style.time(row.milliseconds)
end

function placings.drawTime(winner, row, x, y, shade)
    style.text(timeText(winner, row), x, y + 1, style.small, shade, "right")
end
