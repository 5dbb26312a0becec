-- include: card rules desk
-- Both championships of the career, and its last race.
local tr = style.tr
local calendar, player = careercalendar, careerplayer
local me = career.cPlayerRefName
local mostRows = 20

local function drawDriver(row, x, y, shade)
    style.flag(row.country, x, y + 2)
    style.text(row.name, x + 24, y + 1, style.small, shade)
end

local function drawTeam(row, x, y, shade)
    if not world.teams[row.team] then return end
    style.teamColours(row.team, x, y + 2, 12)
    style.text(desk.teamName(row.team), x + 24, y + 1, style.small, shade)
end

local placeColumn = { title = "results.place", x = 58, align = "right", field = "place" }
local driverColumn = { title = "race.driver", x = 72, draw = drawDriver }
local teamColumn = { title = "race.team", x = 206, draw = drawTeam }
local pointsColumn = { title = "standings.points", x = 478, align = "right", field = "points" }

local function driverRow(driver, place, team, points)
    return {
        place = tostring(place), name = driver:initName(), country = driver:nationality(), team = team,
        points = tostring(points), isHis = driver.refname == me,
    }
end

-- The player stays in sight, in the last row, when he is the 21st.
local function driverRows()
    local rows = {}
    for place, driver in ipairs(rules.driversByStanding()) do
        if place <= mostRows or driver.refname == me then
            rows[math.min(place, mostRows)] =
                driverRow(driver, place, career.getDriverTeam(driver.refname), driver:totalPoints())
        end
    end
    return rows
end

local function teamRows()
    local rows = {}
    for place, team in ipairs(rules.teamsByStanding()) do
        rows[place] = {
            place = tostring(place), team = team.name, points = tostring(team:totalPoints()),
            drivers = career.driverInfo(team.driver1name):surname() .. ", "
                .. career.driverInfo(team.driver2name):surname(),
            isHis = rules.hasSeat() and team.name == player.playerTeam(),
        }
    end
    return rows
end

-- The winner's time; how far a car was behind, in time or laps; or why it has no time.
local function timeText(result, winner)
    local outcome, laps, milliseconds = result[4], result[5], result[8]
    if milliseconds then return (result == winner and "" or "+") .. style.time(milliseconds) end
    return style.hasText("standings." .. outcome) and tr("standings." .. outcome) or style.lapsDown(winner[5] - laps)
end

local function raceRows()
    local rows, results = {}, career.RaceResults()
    for _, driver in pairs(career.driverInfo()) do
        local place = driver:racePosition()
        local result = results[place]
        if result then
            rows[place] = driverRow(driver, place, result[3], result[7])
            rows[place].time = timeText(result, results[1])
        end
    end
    return rows
end

local tables = {
    { title = "standings.drivers", rows = driverRows, placeColumn, driverColumn, teamColumn, pointsColumn },
    {
        title = "standings.teams", rows = teamRows, placeColumn, { title = "race.team", x = 72, draw = drawTeam },
        { title = "standings.drivers", x = 260, field = "drivers" }, pointsColumn,
    },
    {
        title = "standings.race", rows = raceRows, placeColumn, driverColumn, teamColumn,
        { title = "results.time", x = 440, align = "right", field = "time" }, pointsColumn,
    },
}
local shown, rows, marked

local function show(number)
    local count = calendar.round > 0 and #tables or #tables - 1
    shown = (number - 1) % count + 1
    rows, marked = tables[shown].rows(), nil
    for place, row in ipairs(rows) do
        if row.isHis then marked = place end
    end
end

local turns = { left = -1, right = 1, l1 = -1, r1 = 1 }

menu.screen {
    node = "standings",
    title = function() return tr(tables[shown].title) end,
    back = "hub",
    studio = "none",
    help = function()
        if calendar.round == 0 then return tr("standings.before") end
        return tr("standings.after", calendar.round, calendar.cSeasonLength, game.trackinfo(calendar.round).trackname)
    end,
    prompts = { "sideways", "standings.other", "cross", "letter.close" },
    enter = function()
        show(shared.showsLastRace and #tables or 1)
        shared.showsLastRace = nil
    end,
    focus = function()
        print(("career standings: round %d, player %s"):format(calendar.round, marked and rows[marked].name or "-"))
    end,
    press = function(button)
        if turns[button] then
            show(shown + turns[button])
            sfx.play(sfx.move)
        elseif button == "cross" or button == "start" then
            sfx.play(sfx.back)
            menu.back()
        end
    end,
    draw = function() style.table(tables[shown], rows, marked) end,
}
