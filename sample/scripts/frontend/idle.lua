-- include: racing
-- Draws nothing over the race, and opens the other screens when their time has come. It takes the menu's buttons,
-- so that the one that pauses the race is no new press there.
local resultsDelay = 5  -- s after the player has finished
local sinceFinish = 0

menu.screen {
    node = "idle",
    press = function() return true end,
    update = function(seconds)
        if graph.transition() then return end
        sinceFinish = pause.player_position(1) and not racing.isDemonstration() and sinceFinish + seconds or 0
        if racing.hasEnded() then
            racing.leave()
        elseif pause.is_paused() and not racing.isDemonstration() then
            menu.go("menu")
        elseif pause.is_paused() or pause.server_state() == pause.server_finished or sinceFinish > resultsDelay then
            pause.event(pause.quit)
        end
    end,
}
