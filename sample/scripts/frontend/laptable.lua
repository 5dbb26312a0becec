-- The last laps of a test drive, the newest first. The best time of each column is green.
laptable = {}

local rowHeight = 46

function laptable.draw(laps)
    local x, width, y = style.left, style.right - style.left, style.top + 30
    local unit = style.tr(game.hudspeedunits() == game.hudspeedmph and "units.mph" or "units.kmh")
    local function rightOf(column) return style.right - 16 - (4 - column) * 92 end
    style.panel(x, style.top, width, #laps * rowHeight + 38)
    for column = 1, 4 do
        local title = column < 4 and style.tr("testdrive.sector", column) or style.tr("testdrive.lap")
        style.text(title, rightOf(column), style.top + 9, style.small, style.amber, "right")
    end
    for number, lap in ipairs(laps) do
        if number % 2 == 1 then style.box(x, y, width, rowHeight, style.stripe) end
        style.text(number == 1 and style.tr("testdrive.last") or tostring(1 - number), x + 14, y + 6, style.plain,
            style.grey)
        for column, cell in ipairs(lap) do
            local time, speed, isBest, milliseconds = unpack(cell)
            local text = milliseconds and style.time(milliseconds) or time
            style.text(text, rightOf(column), y + 6, style.plain, isBest and style.green or style.white, "right")
            style.text(speed .. " " .. unit, rightOf(column), y + 26, style.small, style.grey, "right")
        end
        y = y + rowHeight
    end
end
