-- include: card rules desk
-- A month of the career: its days in a grid, and its events beside them.
local tr = style.tr
local calendar = careercalendar

local cellWidth, cellHeight, gridTop = 38, 46, style.top + 20
local listLeft = style.left + 7 * cellWidth + 8
local sessions = {
    { kind = calendar.cTest, key = "calendar.test", shade = style.green },
    { kind = calendar.cPractice, key = "calendar.practice", shade = style.colour("5AA9FF") },
    { kind = calendar.cQualifying, key = "calendar.qualifying", shade = style.yellow },
    { kind = calendar.cRace, key = "calendar.race", shade = style.red },
}
local shades = {}
for _, session in ipairs(sessions) do shades[session.kind] = session.shade end

local month, days, events

local function show(newMonth)
    local kinds, first, last = calendar.getRaceSchedule(newMonth)
    month, days, events = newMonth, {}, {}
    for cell = first, last do
        local day = { cell = cell, number = cell - first + 1 }
        local event = calendar.getRaceInfo(day.number, month)
        if event and event[calendar.cDate][calendar.cYear] == calendar.year then  -- not last season's
            day.shade, day.country = shades[kinds[cell]], event[calendar.cCountry]
            if event[calendar.cDate][calendar.cDay] == day.number then table.insert(events, event) end
        end
        table.insert(days, day)
    end
end

local function drawDay(day)
    local x, y = style.left + day.cell % 7 * cellWidth, gridTop + math.floor(day.cell / 7) * cellHeight
    local width, height = cellWidth - 2, cellHeight - 2
    local isToday = month == calendar.month and day.number == calendar.day
    local isPast = month < calendar.month or month == calendar.month and day.number < calendar.day
    if isToday then
        style.gradient(x, y, width, height, style.amber, style.orange)
    else
        style.box(x, y, width, height, isPast and style.panelDark or style.panelBlue)
    end
    style.text(tostring(day.number), x + 4, y + 2, style.small,
        isToday and style.night or isPast and style.dim or style.white)
    if day.shade then
        style.flag(day.country, x + 10, y + 20)
        style.box(x, y + height - 7, width, 7, day.shade)
    end
end

local function drawEvents()
    local x, y, width = listLeft + 10, style.top + 10, style.right - listLeft - 20
    style.panel(listLeft, style.top, style.right - listLeft, gridTop + 6 * cellHeight - 2 - style.top)
    if #events == 0 then style.paragraph(tr("calendar.empty"), x, y, width, style.small, style.grey) end
    for _, event in ipairs(events) do
        style.flag(event[calendar.cCountry], x, y + 3)
        style.text(event[calendar.cTrack], x + 22, y, style.plain, style.white, "left", width - 22)
        style.text(desk.eventName(event), x, y + 21, style.small, style.amber)
        local day = event[calendar.cDate][calendar.cDay] .. "/" .. month + 1
        style.text(day, x + width, y + 21, style.small, style.grey, "right")
        style.rule(x, y + 41, width)
        y = y + 47
    end
end

local function drawLegend()
    local x, y = style.left, gridTop + 6 * cellHeight + 14
    for _, session in ipairs(sessions) do
        local name = tr(session.key)
        style.box(x, y + 4, 16, 7, session.shade)
        style.text(name, x + 22, y, style.small, style.white)
        x = x + 42 + style.width(name, style.small)
    end
end

local turns = { left = -1, right = 1, l1 = -1, r1 = 1 }

menu.screen {
    node = "calendar",
    title = function() return tr("month." .. month + 1) .. " " .. calendar.year end,
    back = "hub",
    studio = "none",
    help = "hub.calendar.help",
    prompts = { "sideways", "calendar.month", "triangle", "prompt.back" },
    enter = function() show(calendar.month) end,
    press = function(button)
        if not turns[button] then return false end
        local wanted = month + turns[button]
        local exists = wanted >= calendar.cJanuary and wanted <= calendar.cDecember
        if exists then show(wanted) end
        sfx.play(exists and sfx.move or sfx.invalid)
        return true
    end,
    draw = function()
        for weekday = 1, 7 do
            style.text(style.capitals(tr("weekday." .. weekday):sub(1, 3)),
                style.left + (weekday - 0.5) * cellWidth - 1,
                style.top, style.small, style.grey, "centre")
        end
        for _, day in ipairs(days) do drawDay(day) end
        drawEvents()
        drawLegend()
    end,
}
