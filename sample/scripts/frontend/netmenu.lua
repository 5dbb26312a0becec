-- include: racing netrace
-- The menu of an online race, which goes on behind it.
local function continue() menu.go(netrace.node()) end

local function othersAreRacing()
    return #(community.players() or {}) > 1 and netrace.node() == "idle"
end

local update = screen.update
function screen:update()  -- also while a question is on top
    netrace.stayAt("grid", "idle")
    update(self)
end

menu.screen {
    node = "menu",
    title = "online.menu",
    rows = {
        menu.with(menu.action("pause.continue", continue), { help = "online.menu.help" }),
        menu.with(menu.action("online.leave", function() netrace.leave(othersAreRacing()) end), {
            help = function()
                return style.tr(othersAreRacing() and netrace.isMaster() and "online.leave.master"
                    or "online.leave.help")
            end,
        }),
    },
    width = 184,
    back = continue,
    enter = function() pause.share_input(true) end,
    leave = function() pause.share_input(false) end,
    prompts = { "cross", "prompt.select", "triangle", "pause.continue" },
    overRace = true,
    veil = function()
        netrace.hideReadouts(netrace.node() == "grid" and style.bottom or style.top - 20)
        style.darken(0.3)  -- the player may want to steer
    end,
}
