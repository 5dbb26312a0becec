-- For hosts that run without menus: waits until the session has net.minplayers members. If they don't come, it sets
-- net.quit.
local secondsLeft = 20

menu.screen {
    node = "guests",
    back = false,
    update = function(seconds)
        community.update()
        secondsLeft = secondsLeft - seconds
        local areThere = #(community.players() or {}) >= net.minplayers()
        if areThere or secondsLeft <= 0 or community.status() ~= "session" then
            net.quit(not areThere)
            menu.finish()
        end
    end,
}
