-- include: card rules desk
-- The player's team: its seats, his contract, and what it asks of him.
local tr = style.tr
local player = careerplayer

local team, figures

-- A test driver has a name, but no record.
local function driverName(name)
    local driver = career.driverInfo(name)
    return driver and driver:initName() or name:gsub("^.", string.upper)
end

local function gather()
    local terms, objectives = player.playerContract(), rules.objectives(team)
    local seats = {}
    for seat = career.cDriver1, career.cTestDriver, -1 do
        table.insert(seats, { desk.seatName(seat), (driverName(team:driverInPos(seat))) })
    end
    figures = {
        seats,
        {
            title = "myteam.contract",
            { tr("contract.kind"), tr("contract.kind." .. terms.type) },
            { tr("myteam.left"), desk.contractText(terms.type, terms.length - player.currentRWWithTeam) },
            { tr("myteam.review"), rules.isRacing() and desk.racesText(rules.racesToReview()) or "-" },
        },
        {
            title = "myteam.objectives",
            { tr("myteam.target"), desk.placeText(objectives.positionobj) },
            { tr("myteam.worst"), desk.worstPlaceText(objectives) },
            { tr("hub.standing"), desk.placeText(rules.place(player.playerDriver())) },
            { tr("myteam.losses"), player.beatTeamMateFails() .. " / " .. objectives.losingtoteammate },
        },
    }
end

local function drawTeam()
    local x, y, width = style.left + 10, style.top + 10, style.listWidth - 20
    style.panel(style.left, style.top, style.listWidth, style.bottom - style.top - 2)
    y = style.cardHead(world.teams[team.name].country, desk.teamName(team.name), tr("myteam.rank", team.ranking), x, y,
        width)
    for _, group in ipairs(figures) do
        if group.title then
            style.text(style.capitals(tr(group.title)), x, y + 16, style.small, style.amber)
            y = y + 34
        end
        for _, figure in ipairs(group) do y = style.figure(figure[1], figure[2], x, y, width) end
    end
end

local function drawMood()
    local mood = player.positionObjFails() > 0 and "myteam.warned" or rules.isRacing() and "myteam.content"
        or "myteam.tester"
    local x, y = style.sideLeft, style.bottom - 72
    style.panel(x, y, style.sideWidth, 70)
    style.paragraph(tr(mood, rules.praisedPlace(team)), x + 10, y + 10, style.sideWidth - 20, style.small,
        mood == "myteam.warned" and style.red or style.white)
end

local function drawNoTeam()
    local x, y, width = 96, 190, 320
    local signed = rules.nextContract()
    local title = signed and desk.teamName(signed.teamID) or tr("career.free")
    local text = signed and "myteam.signed" or communications.numContractsPending() > 0 and "myteam.offers"
        or "myteam.none"
    style.panel(x, y, width, 124)
    style.text(style.capitals(title), x + width / 2, y + 16, style.strong, style.amber, "centre")
    style.paragraph(tr(text), x + 16, y + 46, width - 32, style.plain, style.white, "centre")
end

local page = { node = "team", title = "hub.team", back = "hub", help = "hub.team.help" }

function page.enter()
    team = rules.team()
    page.studio, shared.team = team and "side" or "none", team and team.name
    if team then gather() end
end

function page.leave() shared.team = nil end

function page.draw()
    if not team then return drawNoTeam() end
    drawTeam()
    drawMood()
end

menu.screen(page)
