-- include: racing netrace
-- Draws only a hint over an online race, and opens the other screens when their time has come.
menu.screen {
    node = "idle",
    press = function(button)
        if button == "start" then menu.go("menu") end
        return true
    end,
    type = netrace.explainTyping,
    draw = netrace.drawTypingHint,
    update = function() netrace.stayAt("idle") end,
}
