-- include: racing
-- Draws nothing over the race, and opens the other screens when their time has come. It takes the menu's buttons,
-- so that the one that pauses the race is no new press there.
menu.screen {
    node = "idle",
    press = function() return true end,
    update = function()
        if graph.transition() then return end
        if racing.hasEnded() then
            racing.leave()
        elseif racing.hasLostConnection() then
            menu.go("lost")
        elseif pause.is_paused() and not racing.isDemonstration() then
            menu.go("menu")
        elseif pause.is_paused() or pause.server_state() == pause.server_finished then
            pause.event(pause.quit)
        elseif racing.garageNode() then
            menu.go(racing.garageNode())
        end
    end,
}
