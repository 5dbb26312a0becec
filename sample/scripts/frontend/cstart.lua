-- include: setup card rules desk
-- The way into a career: a new one, a saved one, or the one that is running.

local function startLoaded(name)
    if career.StartCareer() ~= false then return menu.tell("career.refused") end
    desk.noteSave(name)
    desk.open()
end

local function load() card.replaceStandings(function() card.load("career", startLoaded) end) end

local lastSave, lastName

-- Goes on with the career that is running, or else with the one that was saved last.
local function resume()
    if game.career_mode() then return menu.go("hub") end
    card.replaceStandings(function() card.resume("career", lastSave, function() startLoaded(lastName) end) end)
end

local function resumeHelp()
    if game.career_mode() then return style.tr("career.resume.help") end
    return style.tr("career.resume.saved", card.describe.career(lastName))
end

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
    enter = function() lastSave, lastName = desk.lastSave() end,
    rows = {
        menu.with(menu.action("career.resume", resume), {
            shown = function() return game.career_mode() or lastSave end,
            help = resumeHelp,
        }),
        menu.link("career.new", "avatar"),
        menu.action("career.load", load),
    },
    draw = drawPromise,
}
