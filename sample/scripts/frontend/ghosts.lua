-- include: card racing setup seats
-- The ghosts of a paused time attack: the players' own, which can be saved, and slots for those of the memory card.
local tr = style.tr
local referenceSlots = 5  -- they follow the players' slots, which count from 0

local function watch()
    pause.event(pause.ghost_replay)
    menu.go("idle")
end

local function save()
    local owner = memCardMgr.isProfileLoaded() and memCardMgr.loadedProfileAliasName() or tr("ghosts.unnamed")
    card.save("ghost", owner .. ", " .. game.trackinfo(game.track()).trackname, nil,
        function() print("ghost saved") end)
end

local function nameIn(slot)
    if pause.is_ghost_slot_empty(slot) then return tr("card.empty") end
    local name = pause.get_ghost_name(slot)
    if world.drivers[name] then return game.driverinfo(name).initname end  -- it was saved without a profile
    return name == "EMPTY" and tr("ghosts.unnamed") or name
end

local function slotRow(number)
    local slot = game.playercount() + number - 1
    return {
        text = tr("ghosts.slot", number),
        help = "ghosts.slot.help",
        value = function() return nameIn(slot) end,
        choose = function() card.load("ghost", function() print("ghost loaded") end, slot) end,
    }
end

local function rows()
    local list = {
        menu.with(menu.action("ghosts.watch", watch),
            { enabled = function() return pause.option_enabled(pause.ghost_replay) end }),
        menu.with(menu.action("ghosts.save", save), {
            enabled = pause.is_player_ghost_saveable,
            help = pause.is_player_ghost_saveable() and "ghosts.save.help" or "ghosts.save.none",
        }),
    }
    for number = 1, referenceSlots do table.insert(list, slotRow(number)) end
    return list
end

local function drawOwnGhosts()
    local x, y, width = style.sideLeft + 12, style.top + 10, style.sideWidth - 24
    style.panel(style.sideLeft, style.top, style.sideWidth, 168 + 24 * game.playercount())
    style.text(style.capitals(tr("ghosts.own")), x, y, style.strong, style.white, "left", width)
    y = y + 26
    for player = 1, game.playercount() do
        local name = game.driverinfo(seats.driverOf(player)).initname
        y = style.figure(name, tr(pause.is_ghost_slot_empty(player - 1) and "ghosts.none" or "ghosts.ready"), x, y,
            width)
    end
    style.paragraph(tr("ghosts.about"), x, y + 8, width, style.small, style.grey)
end

menu.screen {
    node = "ghosts",
    title = "pause.ghosts",
    overRace = true,
    back = "menu",
    rows = rows,
    draw = drawOwnGhosts,
}
