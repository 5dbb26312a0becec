-- The cells of a classification, for the rows of pause.arcade_results.
placings = {}

-- By the names that the results give.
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

-- From "01.23.456" to "1:23.456". Whoever has retired, or stopped before the winner's time, has none.
function placings.drawTime(winner, row, x, y, shade)
    local winners = winner.time
    local isOut = row.retired or #row.time < #winners or #row.time == #winners and row.time < winners
    local whole, thousandths = row.time:match("^0?(.*)(%.%d+)$")
    local text = isOut and style.tr("results.out") or whole:gsub("%.", ":") .. thousandths
    style.text(text, x, y + 1, style.small, shade, "right")
end
