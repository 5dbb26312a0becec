-- include: racing netrace
-- Says that an online game can't go on, and then quits it.
local shownSeconds, deafSeconds = 8, 1  -- the player may still be tapping the throttle
local age

local function isServerGone() return community.status() == "lost" end

local function quit()
    net.quit(isServerGone())
    pause.event(pause.quit)
    menu.finish()
end

menu.screen {
    node = "lost",
    title = "main.online",
    overRace = true,
    enter = function() age = 0 end,
    focus = function()
        local reason = isServerGone() and "online.lost" or netrace.hasHost() and "online.lost.session"
            or "online.lost.host"
        local dialog = menu.tell(reason, quit)
        function dialog.press() return age < deafSeconds end
        function dialog.update(seconds)
            community.update()  -- a mode that has ended no longer does this
            age = age + seconds
            if age > shownSeconds then quit() end
        end
    end,
    back = false,
}
