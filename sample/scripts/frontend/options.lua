-- include: card setup
-- The player's options, a page for each subject. All take effect at once.
local tr = style.tr

-- The access to a setting that exists several times, such as once per level; `which` returns the one that is meant.
local function of(access, which)
    return function(...) return access(which(), ...) end
end

-- ---- Game

local gamePage = {
    title = "options.game",
    rows = {
        menu.text("options.name", game.playername, { longest = 12 }),
        menu.choice("options.language", game.language,
            { game.english, "language.english", game.french, "language.french" }),
        setup.gearbox,
        menu.choice("options.units", game.hudspeedunits,
            { game.hudspeedkmh, "units.kmh", game.hudspeedmph, "units.mph" }),
    },
    draw = setup.drawDriver,
}

-- ---- Difficulty: the rows below the first belong to its level

local function levelToggle(key, access) return menu.toggle(key, of(access, game.difficulty)) end

local difficultyPage = {
    title = "options.difficulty",
    rows = {
        menu.choice("options.level", game.difficulty, setup.levels),
        menu.choice("options.rivals", of(game.aidifficulty, game.difficulty),
            { 0, "rivals.gentle", 1, "rivals.keen", 2, "rivals.quick", 3, "rivals.ruthless" }),
        levelToggle("options.rules", game.rules),
        levelToggle("options.damage", game.damage),
        levelToggle("options.failures", game.failures),
        setup.fuel,
        levelToggle("options.tyreheat", game.tyreheating),
        levelToggle("options.brakewear", game.brakewear),
        levelToggle("options.antilock", game.absbrakes),
        levelToggle("options.brakehelp", game.brakeassistant),
    },
    draw = setup.drawDriver,
}

-- ---- Controls

local function pad() return game.dualshock end

-- Both kinds of wheel get the same setting. So does the pad, whose setting a wheel keeps when it takes the pad's place.
local function forceFeedback(...)
    game.controllerforcefeedback(pad(), ...)
    game.controllerforcefeedback(game.logitechb, ...)
    return game.controllerforcefeedback(game.logitecha, ...)
end

-- The key of a control's text and its button, or one button for each layout of the pedals.
local drivingControls = {
    { "controls.steer", "sideways" },
    { "controls.throttle", "cross", "stick", "r2" },
    { "controls.brake", "square", "stick", "l2" },
    { "controls.gears", "shoulders" },
    { "controls.pit", unpack(setup.pitButtons) },
    { "controls.back", "r2", "r2", "square" },
    { "controls.adjust", "vertical" },
    { "controls.other", "circle" },
    { "controls.camera", "camera" },
    { "controls.pause", "start" },
}

local function drawControls()
    local x, y, width = style.sideLeft, style.top, style.sideWidth
    style.panel(x, y, width, style.bottom - y - 2)
    style.text(style.capitals(tr("controls.title")), x + 12, y + 10, style.strong, style.amber, "left", width - 24)
    for i, control in ipairs(drivingControls) do
        local lineY = y + 9 + i * 30
        style.rule(x + 12, lineY - 5, width - 24)
        style.button(control[2 + game.controllerconfig(pad())] or control[2], x + 12, lineY)
        style.text(tr(control[1]), x + width - 12, lineY + 3, style.small, style.white, "right")
    end
end

local controlsPage = {
    title = "options.controls",
    studio = "low",
    rows = {
        menu.choice("options.pedals", of(game.controllerconfig, pad),
            { 0, "pedals.buttons", 1, "pedals.stick", 2, "pedals.triggers" }),
        menu.choice("options.steering", of(game.controllersensitivity, pad),
            { 0, "steering.soft", 1, "steering.medium", 2, "steering.direct" }),
        menu.toggle("options.vibration", of(game.controllervibration, pad)),
        menu.toggle("options.feedback", forceFeedback),
    },
    draw = drawControls,
}

-- ---- Sound

local soundPage = {
    title = "options.sound",
    rows = {
        menu.slider("options.effects", game.volumesfx),
        menu.slider("options.music", game.volumefrontendmusic),
        menu.slider("options.commentary", game.volumecommentrytv),
    },
    draw = setup.drawDriver,
}

-- ---- Screen

local function shift(axis)
    return function(value)
        local offset = game.screenshift()
        if not value then return offset[axis] end
        offset[axis] = value
        game.screenshift(offset)
    end
end

local screenPage = {
    title = "options.screen",
    rows = {
        menu.choice("options.format", game.widescreen, { false, "format.normal", true, "format.wide" }),
        menu.number("options.across", shift("x"), -80, 80, 10),
        menu.number("options.down", shift("y"), -16, 16, 2),
    },
    draw = setup.drawDriver,
}

-- ---- The HUD, beside a sketch of it

-- A part of the HUD has a place in the sketch, and a line or two to show there.
local function part(row, isOn, x, y, width, lines)
    return menu.with(row, { isOn = isOn, sketch = { x = x, y = y, width = width, lines = lines } })
end
local function switched(key, access, ...) return part(menu.toggle(key, access), access, ...) end

local hudParts = {
    switched("hud.position", game.hudposition, 160, 6, 42, { "9/20" }),
    switched("hud.gaps", game.hudpositionfeed, 160, 28, 42, { "8 TAV", "9 ASH" }),
    switched("hud.laps", game.hudlapcounter, 88, 6, 32, { "2/3" }),
    switched("hud.times", game.hudlaptime, 6, 6, 52, { "1:21.408", "0:47.215" }),
    switched("hud.corners", game.hudcornerindicators, 92, 50, 24, { ">>" }),
    switched("hud.flags", game.hudflags, 92, 28, 24, { "!" }),
    switched("hud.car", game.hudmechanical, 6, 168, 42, { "|||||", "|||" }),
    part(menu.choice("hud.map", game.hudcircuitmap,
        { game.hudmapnone, "choice.off", game.hudmapstatic, "map.fixed", game.hudmapdynamic, "map.turning" }),
        function() return game.hudcircuitmap() ~= game.hudmapnone end, 160, 66, 42, { "o", "o", "o" }),
}

local function drawHudSketch(current)
    style.image("road", style.sideLeft, style.top, style.sideWidth, 206)
    style.box(style.sideLeft, style.top + 206, style.sideWidth, 2, style.orange, style.amber)
    for _, row in ipairs(hudParts) do
        local sketch, isCurrent = row.sketch, row == current
        local x, y = style.sideLeft + sketch.x, style.top + sketch.y
        local ground = not row.isOn() and style.line or isCurrent and style.orange or style.panelDark
        style.box(x, y, sketch.width, 14 * #sketch.lines + 4, ground)
        for i, line in ipairs(row.isOn() and sketch.lines or {}) do
            style.text(line, x + sketch.width / 2, y + 14 * i - 13, style.small, isCurrent and style.night, "centre")
        end
    end
end

local hudPage = { title = "options.hud", studio = "none", rows = hudParts, draw = drawHudSketch }

-- ---- The subjects

local wereChanged = false
local changingButtons = { left = true, right = true, cross = true, start = true }

local subjects = {}
for i, page in ipairs { gamePage, difficultyPage, controlsPage, soundPage, screenPage, hudPage } do
    subjects[i] = menu.action(page.title, function() menu.open(page) end)
    function page.press(button) wereChanged = wereChanged or changingButtons[button] end
end

local function leave()
    local function go()
        wereChanged = false
        menu.go("main", true)
    end
    if not wereChanged then
        go()
    elseif memCardMgr.isProfileLoaded() then
        menu.offer("card.ask.options", function() card.saveProfile(go) end, go)
    else
        menu.offer("card.ask.newprofile", function() card.newProfile(go, go) end, go)
    end
end

menu.screen {
    node = "options",
    title = "main.options",
    rows = subjects,
    back = leave,
    width = 184,
    studio = "wide",
    draw = setup.drawDriver,
}
