-- include: setup seats
-- Games of several players: two on a split screen with a controller each, or up to four in turn at one.
local tr = style.tr
local firstPlace = 9

local function hasSecondController()
    for _, id in ipairs(game.controllers()) do
        if id:find("^pad%(1/") or id:find("^wheel%(") then return true end
    end
    return false
end

-- A choice on which other rows depend.
local function remembered(name, first)
    local access = menu.stored(name)
    return function(value)
        if not value then return access() or first() end
        access(value)
        menu.refresh(true)
    end
end

local kind = remembered("players kind", function()
    return hasSecondController() and game.mode_arcade_2p_duel or game.mode_hotseat
end)
local seatCount = remembered("players count", function() return 2 end)

local function isHotseat() return kind() == game.mode_hotseat end
local function isArcade() return kind() == game.mode_arcade_2p or kind() == game.mode_arcade_2p_duel end
local function count() return isHotseat() and seatCount() or 2 end

local function start()
    if not isHotseat() and not hasSecondController() then
        return menu.ask("players.ask", function() kind(game.mode_hotseat) end)
    end
    seats.fillGrid(count(), firstPlace, kind() == game.mode_arcade_2p_duel)
    menu.finish(kind())
end

local kindKeys = {
    [game.mode_arcade_2p_duel] = "players.duel", [game.mode_arcade_2p] = "players.arcade",
    [game.mode_custom_race_2p] = "players.race", [game.mode_hotseat] = "players.hotseat",
}
local kindChoices = {}
for _, number in ipairs { game.mode_arcade_2p_duel, game.mode_arcade_2p, game.mode_custom_race_2p,
    game.mode_hotseat } do
    table.insert(kindChoices, number)
    table.insert(kindChoices, kindKeys[number])
end

local function gearboxRow(player)
    local function gearbox(...) return seats.ofPlayer(player, game.gearbox, ...) end
    local row = menu.choice("race.gearbox", gearbox, setup.gearboxes)
    return menu.with(row, { text = tr("players.gearbox", player), player = player })
end

local function rows()
    local list = { menu.action("race.start", start), menu.choice("players.kind", kind, kindChoices) }
    local function add(row) table.insert(list, row) end
    if isHotseat() then add(menu.number("players.count", seatCount, 2, 4)) end
    for player = 1, count() do add(seats.row(player, count())) end
    add(setup.track)
    if not isArcade() then
        add(setup.laps)
        add(setup.weather)
    end
    add(setup.difficulty)
    if isHotseat() then
        add(menu.choice("players.turns", game.longturnlength, { false, "turns.short", true, "turns.long" }))
    elseif not isArcade() then
        add(gearboxRow(1))
        add(gearboxRow(2))
    end
    return list
end

local function drawCard()
    local x, width = style.note(kindKeys[kind()], kindKeys[kind()] .. ".about")
    if not hasSecondController() then
        style.paragraph(tr("players.alone"), x, style.bottom - 58, width, style.small, style.amber)
    end
end

-- A second controller may come or go while the page is open, and that changes which game is offered first.
local shownKind
local function update()
    seats.showCar()
    if shownKind ~= kind() then menu.refresh(true) end
end

menu.screen {
    node = "players",
    title = "main.players",
    back = "main",
    studio = "high",
    rows = rows,
    enter = function()
        seats.giveEachHisOwn(count())
        shownKind = kind()
    end,
    update = update,
    leave = seats.releaseCar,
    draw = drawCard,
}
