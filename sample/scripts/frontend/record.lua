-- include: card rules desk
-- What the player has achieved, season by season and in all.
local tr = style.tr
local player = careerplayer

local columns = {
    { title = "record.season", x = 36, field = "year" },
    { title = "hub.standing", x = 176, align = "right", field = "place" },
    { title = "standings.points", x = 222, align = "right", field = "points" },
    { title = "team.wins", x = 284, align = "right", field = "wins" },
    { title = "record.poles", x = 332, align = "right", field = "poles" },
    { title = "record.grid", x = 404, align = "right", field = "grid" },
    { title = "record.finish", x = 478, align = "right", field = "finish" },
}
local seasons, history

local function seasonRow(slot)
    local season, row = player.seasonSummary(slot), { year = tostring(2004 + slot) }
    if season[player.cHighestRaceFinish] > 20 then return row end
    return menu.with(row, {
        place = desk.placeText(season[player.cCSPosition]), points = tostring(season[player.cTotalWCSPoints]),
        wins = tostring(season[player.cTotalWins]), poles = tostring(season[player.cNumPoles]),
        grid = desk.placeText(season[player.cHighestQualPos]),
        finish = desk.placeText(season[player.cHighestRaceFinish]),
    })
end

local function drawTotals(top)
    local x, width = style.left + 10, style.listWidth - 20
    style.panel(style.left, top, style.listWidth, style.bottom - top - 2)
    local y = style.cardHead(player.playerDriver():nationality(), player.playerName(), desk.seatLine(), x, top + 12,
        width) + 8
    y = style.figure(tr("record.starts"), history[player.cNumRaces], x, y, width)
    y = style.figure(tr("team.wins"), history[player.cTotalWins], x, y, width)
    y = style.figure(tr("record.poles"), history[player.cNumPoles], x, y, width)
    y = style.figure(tr("driver.points"), history[player.cTotalWCSPoints], x, y, width)
    y = style.figure(tr("record.reputation"), history[player.cRepPoints], x, y, width)
    y = style.figure(tr("record.ranking"), player.reputationRanking() .. " / 21", x, y, width)
    style.figure(tr("record.score"), rules.score() .. " / 100", x, y, width)
end

local function drawTeams(top)
    local x, y = style.sideLeft + 10, top + 10
    style.panel(style.sideLeft, top, style.sideWidth, style.bottom - top - 2)
    style.text(style.capitals(tr("standings.teams")), x, y, style.small, style.amber)
    if #history[player.cNumTeams] == 0 then style.text(tr("record.noteam"), x, y + 22, style.small, style.grey) end
    for number, team in ipairs(history[player.cNumTeams]) do
        style.teamColours(team, x, y + 5 + 19 * number, 12)
        style.text(desk.teamName(team), x + 24, y + 4 + 19 * number, style.small)
    end
end

menu.screen {
    node = "record",
    title = "hub.record",
    back = "hub",
    studio = "none",
    help = "hub.record.help",
    enter = function()
        seasons, history = {}, player.playerHistory()
        for slot = 0, career.cCareerLength - 1 do seasons[slot + 1] = seasonRow(slot) end
    end,
    draw = function()
        style.table(columns, seasons, careercalendar.season + 1)
        drawTotals(style.top + 110)
        drawTeams(style.top + 110)
    end,
}
