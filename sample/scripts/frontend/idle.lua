-- include: racing
-- The screen over a running race, which opens the other screens when they are due. It takes the menu's buttons, so that
-- the press that pauses the race doesn't count again in the pause menu. It draws only a hint, for a while after a
-- press: how to leave a replay, which never ends by itself, or why the keyboard doesn't drive.
local hintTime, hintTop = 6, 16  -- s, pixels
local drawHint, hintEnds = nil, 0

local function drawReplayHint()
    style.prompts({ "start", "replay.menu", "sideways", "replay.car", "select", "replay.director" }, hintTop + 4)
end

local function drawTypingHint() racing.drawTypingHint(hintTop) end

-- A time attack has screens of its own for watching and for typing.
local function hint(draw)
    if not racing.isTimeAttack() then drawHint, hintEnds = draw, os.clock() + hintTime end
end

local function hintAtReplay()
    if racing.isReplay() then hint(drawReplayHint) end
end

menu.screen {
    node = "idle",
    enter = function()
        hintEnds = 0
        hintAtReplay()
    end,
    press = function(button)
        if button == "cross" then hintEnds = 0 end  -- the keyboard drives again
        if racing.isDemonstration() then pause.event(pause.quit) end  -- any controller ends it
        hintAtReplay()
        return true
    end,
    type = function() hint(drawTypingHint) end,
    draw = function()
        if os.clock() >= hintEnds then return end
        style.box(0, hintTop, style.size, 28, style.panelDark)
        drawHint()
    end,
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
