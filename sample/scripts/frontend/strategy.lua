-- include: racing weekend setup
-- The player's pit stops for the race: how many, and at the end of which laps.
local tr = style.tr
local mostStops = 4
local stintsTop = 304

local function stints()
    local lengths, from = {}, 0
    for stop, lap in ipairs(weekend.stops()) do lengths[stop], from = lap - from, lap end
    table.insert(lengths, raceweekend.race_lapcount() - from)
    return lengths
end

local count = {
    key = "strategy.stops",
    value = function() return tostring(#weekend.stops()) end,
    change = function(by)
        local wanted = #weekend.stops() + by
        if wanted < 0 or wanted > math.min(raceweekend.strategy_maxstops(), mostStops) then return false end
        weekend.plan(weekend.usualStops(wanted))
        menu.refresh(true)
    end,
}

-- The button that asks for a stop also calls it off.
local function stopHelp()
    local button = setup.pitButtons[1 + game.controllerconfig(game.dualshock)]
    return tr("strategy.stop.help", button:upper(), style.key(button))
end

local function rowOf(stop)
    return {
        stop = stop,
        text = tr("strategy.stop", stop),
        help = stopHelp,
        value = function() return tr("strategy.lap", weekend.stops()[stop]) end,
        change = function(by)
            local laps = weekend.stops()
            local lap = laps[stop] + by
            local before, after = laps[stop - 1] or 0, laps[stop + 1] or raceweekend.race_lapcount()
            if lap <= before or lap >= after then return false end
            laps[stop] = lap
            weekend.plan(laps)
        end,
    }
end

local function rows()
    local list = { count }
    for stop in ipairs(weekend.stops()) do table.insert(list, rowOf(stop)) end
    table.insert(list, menu.action("strategy.done", menu.back))
    return list
end

-- The race from left to right, a bar for each stint.
local function drawStints(row)
    local y, width = stintsTop, style.right - style.left
    local left, laps, tank = style.left + 14, raceweekend.race_lapcount(), raceweekend.strategy_maxlaps()
    local function xOf(lap) return left + math.floor((width - 28) * lap / laps) end
    style.panel(style.left, y, width, style.bottom - y - 2)

    local lap, tooLong = 0, nil
    for stint, length in ipairs(stints()) do
        local from, to = xOf(lap), xOf(lap + length)
        if length > tank then tooLong = tooLong or stint end
        style.box(from + 1, y + 44, to - from - 2, 26, length > tank and style.red or style.green)
        if to - from > 20 then
            style.text(tostring(length), (from + to) / 2, y + 48, style.strong, style.night, "centre")
        end
        lap = lap + length
        if lap < laps then
            local shade = stint == row.stop and style.orange or style.grey
            style.arrow("down", to - 6, y + 32, shade)
            style.text(tostring(lap), to, y + 14, style.small, shade, "centre")
        end
    end
    style.text(tooLong and tr("strategy.toolong", tooLong, tank) or tr("strategy.enough"), left, y + 88, style.plain,
        tooLong and style.red or style.grey, "left", width - 28)
end

local function drawFigures()
    local x, y, width = weekend.picture.x, style.top, weekend.picture.width
    local track = game.trackinfo(game.track())
    style.panel(x, y, width, stintsTop - 6 - y)
    x, width = x + 10, width - 20
    y = style.cardHead(track.country, track.trackname, tr("session.race"), x, y + 12, width) + 4
    y = style.figure(tr("race.distance"), tr("weekend.laps", raceweekend.race_lapcount()), x, y, width)
    y = style.figure(tr("strategy.tank"), tr("weekend.laps", raceweekend.strategy_maxlaps()), x, y, width)
    y = style.figure(tr("strategy.usual"), raceweekend.strategy_defaultstop(), x, y, width)

    local lengths = stints()
    style.text(style.capitals(tr("strategy.plan")), x, y + 11, style.strong, style.amber, "left", width)
    y = style.figure(tr("strategy.first"), tr(lengths[1] == 1 and "weekend.lap" or "weekend.laps", lengths[1]), x,
        y + 32, width)
    style.figure(tr("strategy.longest"), tr("weekend.laps", math.max(unpack(lengths))), x, y, width)
end

menu.screen {
    node = "strategy",
    title = "weekend.strategy",
    back = "sessions",
    rows = rows,
    width = 216,
    update = function()
        if pause.is_paused() then menu.go("menu") end
    end,
    draw = function(row)
        drawFigures()
        drawStints(row)
        setup.drawDriverAt(style.left, 216, stintsTop - 70)
    end,
}
