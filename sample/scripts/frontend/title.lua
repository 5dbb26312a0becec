-- include: setup
-- The intro, once; then the logo and the flag over the car. Left alone for a minute, it starts the demonstration.
local patience = 60     -- s
local dawnTime = 0.5    -- s, from the intro's last black to the title
local pulse, black = style.colour("F2F4F7"), style.colour("000000")
local band = style.colour("0E1726")  -- as behind the flag
local bandTop, flagLeft, flagSide = 30, 20, 128

local hasSeenIntro = menu.stored("has seen intro")
local intro, introEnd, flag

local function endIntro()
    if not intro then return end
    intro:close()
    intro, introEnd, shared.showsFilm = nil, os.clock(), false
end

local function drawPrompt(y)
    local text = style.capitals(style.tr("title.start"))
    local left = math.floor((style.size - style.width(text, style.strong) - 66) / 2)
    style.withOpacity(pulse, 0.8 + 0.2 * math.sin(os.clock() * 4))
    style.text(text, style.button("start", left, y) + 10, y + 1, style.strong, pulse)
end

-- The flag's film is a plain square, which the band hides by having the same colour.
local function drawBand()
    style.box(0, bandTop, flagLeft, flagSide, band)
    style.box(flagLeft + flagSide, bandTop, style.size, flagSide, band)
    style.box(0, bandTop - 1, style.size, 1, style.line)
    style.box(0, bandTop + flagSide, style.size, 2, style.orange, style.amber)
    flag:step()
    flag:draw()
    style.image("logo", style.size / 2 - style.across(170), bandTop + 8, style.across(456), 114)
end

local function drawTitle()
    drawBand()
    drawPrompt(440)
    style.text(style.tr("title.invented"), style.size / 2, 474, style.small, style.grey, "centre", 464)
end

menu.screen {
    node = "title",
    studio = "title",
    enter = function()
        game.IsDemoEnd(0)
        flag = movie("Movies/tile.ipu")
        flag:rectangle(rectangle(flagLeft, style.size - bandTop - flagSide, flagSide, flagSide))
        flag:colour(style.untinted.tint)
        if hasSeenIntro() then return end
        hasSeenIntro(1)
        intro, shared.showsFilm = moviestream("Movies/intro.pss"), true
        intro:volume(game.volumefrontendmusic())
    end,
    leave = function()
        endIntro()
        flag:close()
    end,
    press = function(button)
        if button == "start" or button == "cross" then
            endIntro()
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
        if intro then
            if intro:draw() then endIntro() end
            return drawPrompt(480)
        end
        drawTitle()
        local darkness = introEnd and 1 - (os.clock() - introEnd) / dawnTime or 0
        if darkness > 0 then style.box(0, 0, style.size, style.size, style.withOpacity(black, darkness)) end
    end,
}
