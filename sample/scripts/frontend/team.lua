-- include: setup
-- The choice of a team, whose first driver comes with it.
local tr = style.tr

local function rowOf(team)
    local function isHis() return game.playerteam() == team.name end
    return {
        team = team,
        text = world.teams[team.name].name,
        help = "comment." .. team.name,
        icon = function(x, y) style.teamColours(team.name, x, y, 12) end,
        ticked = isHis,
        choose = function()
            if not isHis() then game.playerdriver(team.driver1) end
            game.playerteam(team.name)
            menu.back()
        end,
    }
end

local function drawCard(row)
    local team, facts = row.team, world.teams[row.team.name]
    local x, y, width = style.sideLeft + 10, 250, style.sideWidth - 20
    style.lowerPanel(style.sideLeft, y, style.sideWidth)
    y = style.cardHead(facts.country, team.chassis, team.engine, x, y, width) + 2
    y = style.figure(tr("team.base"), team.base, x, y, width)
    y = style.figure(tr("team.tyres"), team.tyres, x, y, width)
    y = style.figure(tr("record.starts"), team.gpstarts, x, y, width)
    y = style.figure(tr("team.wins"), team.racewins, x, y, width)
    y = style.figure(tr("team.titles"), team.constructors, x, y, width)
    style.text(tr("team.power"), x, y + 4, style.small, style.grey)
    style.bar(x + width - 78, y + 6, 80, (facts.power - 0.9) * 10)

    y = style.bottom - 66
    style.panel(style.left, y, style.listWidth, 64)
    for i, driver in ipairs { team.driver1, team.driver2 } do
        local lineY = y + 24 * i - 13
        style.flag(world.drivers[driver].country, style.left + 12, lineY + 3)
        style.text(setup.driverName(driver), style.left + 36, lineY, style.plain)
    end
end

menu.screen {
    node = "team",
    title = "race.team",
    studio = "high",
    rows = function()
        local rows = {}
        for i, team in ipairs(setup.teams()) do rows[i] = rowOf(team) end
        return rows
    end,
    first = function(row) return row.ticked() end,
    move = function(row) shared.team = row.team.name end,
    leave = function() shared.team = nil end,
    draw = drawCard,
}
