-- include: racing netrace
-- Draws nothing over an online race, and opens the other screens when their time has come.
menu.screen {
    node = "idle",
    press = function(button)
        if button == "start" then menu.go("menu") end
        return true
    end,
    update = function() netrace.stayAt("idle") end,
}
