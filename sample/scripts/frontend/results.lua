-- include: racing laptable
-- The classification of a game that has ended.
local rows, playersPlace

-- By the names that the results give.
local countries = {}
for number = 1, game.driverinfo() do
    local driver = game.driverinfo(number)
    countries[driver.initname] = world.drivers[driver.name].country
end
if game.career_mode() then countries[careerplayer.playerDriver():initName()] = careerplayer.playerNationality() end

local function drawDriver(row, x, y, shade)
    if not row.driver then return end
    style.flag(countries[row.driver], x, y + 2)
    style.text(row.driver, x + 24, y + 1, style.small, shade)
end

local function drawTeam(row, x, y, shade)
    if not row.team then return end
    style.teamColours(row.team, x, y + 2, 12)
    style.text(world.teams[row.team].name, x + 24, y + 1, style.small, shade)
end

-- From "01.23.456" to "1:23.456". Whoever stopped before the winner's time has none.
local function drawTime(row, x, y, shade)
    local winners = rows[1].time
    local isOut = #row.time < #winners or #row.time == #winners and row.time < winners
    local whole, thousandths = row.time:match("^0?(.*)(%.%d+)$")
    local text = isOut and style.tr("results.out") or whole:gsub("%.", ":") .. thousandths
    style.text(text, x, y + 1, style.small, shade, "right")
end

local columns = {
    { title = "results.place", x = 58, align = "right", field = "position" },
    { title = "race.driver", x = 72, draw = drawDriver },
    { title = "race.team", x = 220, draw = drawTeam },
    { title = "results.time", x = 474, align = "right", draw = drawTime },
}

local page = {
    node = "results",
    title = "results.title",
    overRace = true,
    help = function() return style.tr("results.help", playersPlace, #rows, game.trackinfo(game.track()).trackname) end,
    prompts = { "cross", "pause.continue" },
    enter = function() rows, playersPlace = pause.arcade_results(), pause.player_position(1) end,
    focus = function() print("results: " .. #rows .. " rows") end,
    press = function(button)
        if button == "cross" or button == "start" or button == "triangle" then
            sfx.play(sfx.accept)
            menu.finish()
        end
        return true
    end,
    draw = function() style.table(columns, rows, playersPlace) end,
}

if racing.isTestDrive() then
    menu.with(page, {
        title = "testdrive.laps",
        help = "testdrive.laps.help",
        enter = function() rows = pause.testdrive_lap_times() end,
        draw = function() laptable.draw(rows) end,
    })
end

menu.screen(page)
