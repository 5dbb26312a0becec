-- include: setup
-- The logo over the car. Left alone for a minute, it starts the demonstration.
local patience = 60  -- s
local pulse = style.colour("F2F4F7")

menu.screen {
    node = "title",
    studio = "title",
    enter = function() game.IsDemoEnd(0) end,
    press = function(button)
        if button == "start" or button == "cross" then
            sfx.play(sfx.accept)
            menu.go("main")
        end
        return true
    end,
    update = function()
        if not graph.transition() and menu.idleSeconds() > patience then
            game.IsDemoEnd(1)
            setup.start(game.mode_demonstration)
        end
    end,
    draw = function()
        style.image("logo", -6, 44, 512, 128)
        local text = style.capitals(style.tr("title.start"))
        local left = math.floor((style.size - style.width(text, style.strong) - 66) / 2)
        style.withOpacity(pulse, 0.8 + 0.2 * math.sin(os.clock() * 4))
        style.text(text, style.button("start", left, 436) + 10, 437, style.strong, pulse)
        style.text(style.tr("title.invented"), style.size / 2, 474, style.small, style.grey, "centre", 464)
    end,
}
