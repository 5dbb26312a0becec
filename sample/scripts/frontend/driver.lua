-- include: setup
-- The choice of a driver, whose team comes with him.
local tr = style.tr

local function rowOf(driver, team)
    return {
        driver = game.driverinfo(driver),
        team = team.name,
        text = setup.driverName(driver),
        icon = function(x, y) style.flag(world.drivers[driver].country, x, y) end,
        ticked = function() return game.playerdriver() == driver end,
        choose = function()
            game.playerdriver(driver)
            game.playerteam(team.name)
            menu.back()
        end,
    }
end

local function drawCard(row)
    local driver, facts = row.driver, world.drivers[row.driver.name]
    local x, y, width = style.sideLeft + 10, 250, style.sideWidth - 20
    style.lowerPanel(style.sideLeft, y, style.sideWidth)
    y = style.cardHead(facts.country, driver.initname, world.teams[row.team].name, x, y, width + 4) + 2
    y = style.figure(tr("driver.born"), driver.dob:sub(-4) .. ", " .. driver.placeofbirth, x, y, width)
    y = style.figure(tr("record.starts"), driver.gpstarts, x, y, width)
    y = style.figure(tr("driver.best"), driver.highestfinish, x, y, width)
    y = style.figure(tr("driver.points"), driver.totalpoints, x, y, width)
    y = style.figure(tr("driver.titles"), driver.titles, x, y, width)
    style.text(tr("driver.skill"), x, y + 4, style.small, style.grey)
    style.bar(x + width - 78, y + 6, 80, (facts.skill - 50) / 50)
end

menu.screen {
    node = "driver",
    title = "race.driver",
    help = "driver.help",
    studio = "high",
    rows = function()
        local rows = {}
        for _, team in ipairs(setup.teams()) do
            table.insert(rows, rowOf(team.driver1, team))
            table.insert(rows, rowOf(team.driver2, team))
        end
        return rows
    end,
    first = function(row) return row.ticked() end,
    move = function(row) shared.team = row.team end,
    leave = function() shared.team = nil end,
    draw = drawCard,
}
