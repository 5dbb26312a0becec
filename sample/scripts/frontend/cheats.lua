-- The screen of LaunchScripts/cheats.lub. It draws nothing, and no menu leads to it.
local patience = 30  -- s
local began, hasRetired, hasQuit

local function quit(line)
    print("cheats: " .. line)
    pause.event(pause.quit)
    hasQuit = true
end

menu.screen {
    node = "cheats",
    enter = function() began = os.clock() end,
    press = function() return true end,
    update = function()
        if hasQuit then return end
        if hasRetired then
            if pause.player_position(1) then quit("retired, place " .. pause.player_position(1)) end
        elseif pause.server_state() == pause.server_paused then
            cheat.advance_one_lap()
            cheat.retire()
            pause.event(pause.continue)
            hasRetired = true
        elseif os.clock() - began >= patience then
            quit("nobody paused")
        end
    end,
}
