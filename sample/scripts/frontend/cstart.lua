-- include: setup card rules desk
-- The way into a career: a new one, a saved one, or the one that is running.

local function startLoaded()
    if career.StartCareer() == false then desk.open() else menu.tell("career.refused") end
end

local function load() desk.replaceRunning(function() card.load("career", startLoaded) end) end

local function drawPromise()
    local x, y, width = style.left, style.bottom - 150, style.listWidth
    style.panel(x, y, width, 148)
    style.text(style.capitals(style.tr("career.motto")), x + 12, y + 12, style.strong, style.amber, "left", width - 24)
    style.paragraph(style.tr("career.promise"), x + 12, y + 40, width - 24, style.small)
end

menu.screen {
    node = "start",
    title = "main.career",
    back = function() menu.finish(game.mode_none) end,
    rows = {
        menu.with(menu.link("career.resume", "hub"), { shown = game.career_mode }),
        menu.link("career.new", "avatar"),
        menu.action("career.load", load),
    },
    draw = drawPromise,
}
