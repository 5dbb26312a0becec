-- include: card racing weekend setup drawings
-- The car's set-up. Changes go to the car when the player leaves.
local tr = style.tr
local isChanged

-- ---- Rows. Each has a `level()` from 0 to 1, and `marks()`: the texts along its scale, from left to right.

local function bound(name, index)
    return function(value)
        if not value then return garage[name](unpack { index }) end
        isChanged = true
        if index then garage[name](index, value) else garage[name](value) end
    end
end

-- `how` has the step and the `format` of the value, and may have a `scale` by which it is shown, and `limits()` that
-- are narrower than the garage's.
local function amount(key, name, index, how)
    local access = bound(name, index)
    local function range()
        if how.range then return how.range() end
        return garage[name .. "_min"](unpack { index }), garage[name .. "_max"](unpack { index })
    end
    local function shown(value) return (how.unit and tr(how.unit) or how.format):format(value * (how.scale or 1)) end
    return {
        key = key,
        value = function() return shown(access()) end,
        marks = function()
            local least, most = range()
            if (how.scale or 1) < 0 then least, most = most, least end
            return { shown(least), shown(most) }
        end,
        level = function()
            local least, most = range()
            local level = math.max(math.min((access() - least) / math.max(most - least, 1), 1), 0)
            return (how.scale or 1) < 0 and 1 - level or level
        end,
        change = function(by)
            local least, most = (how.limits or range)()
            local steps = math.floor(access() / how.step + 0.5) + ((how.scale or 1) < 0 and -by or by)
            local value = math.max(math.min(steps * how.step, most), least)
            if math.abs(value - access()) < 1e-3 then return false end
            access(value)
        end,
    }
end

-- A row whose values count from 0. `keys` are those of the values' texts.
local function option(key, name, keys)
    local access = bound(name)
    return {
        key = key,
        value = function() return tr(keys[access() + 1]) end,
        level = function() return access() / (#keys - 1) end,
        marks = function()
            local texts = {}
            for i, text in ipairs(keys) do texts[i] = tr(text) end
            return texts
        end,
        change = function(by) access((access() + by) % #keys) end,
    }
end

-- An option with two ends, each of which sets other rows. Between them, as "custom", are the values those rows had.
local function preset(key, name, keys)
    local row, access, custom = option(key, name, keys), bound(name), 2
    local valueOfEnd = row.value
    function row.value() return access() == custom and tr("garage.custom") or valueOfEnd() end
    function row.level() return access() ~= custom and access() end
    function row.change(by)
        local before = access()
        local wanted = before == custom and (by > 0 and 1 or 0) or custom
        access(wanted)
        if access() == before then access(1 - before) end  -- the custom values equal this end's
    end
    return row
end

local function pair(list, frontKey, rearKey, name, how)
    table.insert(list, amount(frontKey, name, garage.front, how))
    table.insert(list, amount(rearKey, name, garage.rear, how))
    return list
end

local fuel = amount("garage.fuel", "fuel", nil, {
    step = 1, unit = "weekend.laps", range = function() return 3, raceweekend.strategy_maxlaps() end,
})
function fuel.shown() return racing.garageNode() == "monitor" end  -- otherwise the next session refills the tank

local tyres = {
    option("garage.tyres", "tyres", { "tyres.dry", "tyres.inter", "tyres.wet" }),
    option("garage.compound", "compound", { "compound.hard", "compound.soft" }),
    fuel,
}

local wings = pair({ preset("garage.downforce", "downforce_priority", { "downforce.speed", "downforce.grip" }) },
    "garage.wing.front", "garage.wing.rear", "wing", { step = 1, format = "%d\176" })

local damping = { step = 100, scale = -0.001, format = "%.1f kNs/m" }
local suspension = {
    preset("garage.balance", "car_balance", { "balance.understeer", "balance.oversteer" }),
    preset("garage.ride", "car_ride", { "ride.soft", "ride.stiff" }),
    amount("garage.lock", "steering_lock", nil, { step = 1, format = "%d\176" }),
    amount("garage.height", "ride_height", nil, { step = 0.5, format = "%.1f cm" }),
}
pair(suspension, "garage.antiroll.front", "garage.antiroll.rear", "antiroll",
    { step = 5000, scale = 0.001, format = "%.0f kN/m" })
pair(suspension, "garage.camber.front", "garage.camber.rear", "camber", { step = 0.5, format = "%.1f\176" })
pair(suspension, "garage.bump.front", "garage.bump.rear", "bump_damping", damping)
pair(suspension, "garage.rebound.front", "garage.rebound.rear", "rebound_damping", damping)

-- Each gear stays longer than the one below it.
local function gearRow(gear)
    local step = 0.1
    local row = amount("garage.gear", "gear_ratio", gear, {
        step = step,
        format = "%.1f : 1",
        limits = function()
            return gear < garage.gear_count() and garage.gear_ratio(gear + 1) + step or garage.gear_ratio_min(gear),
                gear > 1 and garage.gear_ratio(gear - 1) - step or garage.gear_ratio_max(gear)
        end,
    })
    row.text, row.gear = tr("garage.gear", gear), gear
    return row
end

local gearing = preset("garage.gearing", "gearing_bias", { "gearing.acceleration", "gearing.speed" })
local bias = amount("garage.bias", "brakebias", 1, { step = 1, unit = "garage.bias.unit" })

local function gears()
    local list = { gearing }
    for gear = 1, garage.gear_count() do table.insert(list, gearRow(gear)) end
    table.insert(list, option("garage.discs", "braketype", { "discs.thin", "discs.medium", "discs.thick" }))
    table.insert(list, bias)
    table.insert(list, amount("garage.bias.other", "brakebias", 0, { step = 1, unit = "garage.bias.unit" }))
    return list
end

local kind, compound = unpack(tyres)
local _, frontWing, rearWing = unpack(wings)
local balance, ride, lock, rideHeight, frontBar, rearBar = unpack(suspension)

-- By a row's key: what the row gives at the two ends of its scale, and the parts of the car that it affects.
local allTyres, axles = { "frontTyres", "rearTyres" }, { "frontAxle", "rearAxle" }
local effects = {
    ["garage.tyres"] = { "drytrack", "wettrack", allTyres },
    ["garage.compound"] = { "lasts", "grips", allTyres },
    ["garage.fuel"] = { "light", "far", { "tank" } },
    ["garage.downforce"] = { "straights", "bends", { "frontWing", "rearWing" } },
    ["garage.wing.front"] = { "calm", "sharp", { "frontWing" } },
    ["garage.wing.rear"] = { "straights", "steady", { "rearWing" } },
    ["garage.balance"] = { "calm", "sharp", axles },
    ["garage.ride"] = { "soft", "firm", axles },
    ["garage.lock"] = { "calm", "hairpins", { "frontTyres" } },
    ["garage.height"] = { "flat", "kerbs", { "floor" } },
    ["garage.antiroll.front"] = { "sharp", "calm", { "frontAxle" } },
    ["garage.antiroll.rear"] = { "steady", "loose", { "rearAxle" } },
    ["garage.camber.front"] = { "negative", "positive", { "frontTyres" } },
    ["garage.camber.rear"] = { "negative", "positive", { "rearTyres" } },
    ["garage.bump.front"] = { "soft", "firm", { "frontAxle" } },
    ["garage.bump.rear"] = { "soft", "firm", { "rearAxle" } },
    ["garage.rebound.front"] = { "soft", "firm", { "frontAxle" } },
    ["garage.rebound.rear"] = { "soft", "firm", { "rearAxle" } },
    ["garage.gearing"] = { "pulls", "straights" },
    ["garage.gear"] = { "straights", "pulls" },
    ["garage.discs"] = { "warms", "lasts", allTyres },
    ["garage.bias"] = { "rearlocks", "frontlocks", allTyres },
    ["garage.bias.other"] = { "rearlocks", "frontlocks", allTyres },
}

-- ---- The engineer's estimate: rules of thumb from 0 to 1. They show which way a change goes, not lap times.

local function shortness(gear)
    local least, most = garage.gear_ratio_min(gear), garage.gear_ratio_max(gear)
    return (garage.gear_ratio(gear) - least) / (most - least)
end

local function downforce() return (frontWing.level() + rearWing.level()) / 2 end
local function softness() return garage.tyres() == garage.tyres_dry and compound.level() or 1 end
local function misfit() return math.abs(kind.level() - raceweekend.wetness()) end

local function topSpeed() return 0.95 - 0.5 * downforce() - 1.5 * shortness(garage.gear_count()) end

local function acceleration()
    local sum = 0
    for gear = 1, garage.gear_count() do sum = sum + shortness(gear) end
    return 0.05 + 1.4 * sum / garage.gear_count() - 0.2 * (fuel.shown() and fuel.level() or 0.5)
end

local function grip()
    return 0.3 + 0.45 * downforce() + 0.15 * softness() - 0.4 * misfit() + 0.1 * (1 - rideHeight.level())
end

local function turnIn()
    return 0.4 + 0.2 * (frontWing.level() - rearWing.level() + rearBar.level() - frontBar.level() + lock.level())
end

local function tyreLife() return 0.85 - 0.3 * softness() - 0.3 * kind.level() end

-- Each trait's `before` is the estimate for the set-up that the player came in with.
local traits = {
    { key = "trait.speed", now = topSpeed }, { key = "trait.acceleration", now = acceleration },
    { key = "trait.grip", now = grip }, { key = "trait.turn", now = turnIn }, { key = "trait.life", now = tyreLife },
}

-- Shows what the changes since then have gained in green, and what they have lost in red.
local function drawTraits(x, y, width, height)
    local pitch, length = math.floor((height - 26) / #traits), width - 20
    local function lengthOf(share) return math.floor(length * math.max(math.min(share, 1), 0.03)) end
    style.panel(x, y, width, height)
    x = x + 10
    style.text(tr("garage.estimate"), x, y + 6, style.small, style.amber, "left", length)
    for i, trait in ipairs(traits) do
        local top, now, before = y + 24 + (i - 1) * pitch, lengthOf(trait.now()), lengthOf(trait.before)
        local kept = math.min(now, before)
        style.text(tr(trait.key), x, top, style.small, style.white, "left", length)
        style.box(x, top + 16, length, 5, style.line)
        style.box(x, top + 16, kept, 5, style.grey)
        if now ~= before then
            style.box(x + kept, top + 16, math.abs(now - before), 5, now > before and style.green or style.red)
        end
    end
end

-- ---- Pictures

local pageWidth, scaleTop = 304, 346
local side = { x = style.left + pageWidth + 8, width = style.right - style.left - pageWidth - 8, height = 178 }
local middle = { y = style.top + 3 * style.rowHeight + 4, height = 176 }  -- below a list of three rows

-- Shows where the row's value is between its ends, and what each end gives.
local function drawScale(row)
    local x, y, width = style.left + 12, scaleTop, pageWidth - 24
    local level, marks, effect = row.level(), row.marks(), effects[row.key]
    style.panel(style.left, y, pageWidth, style.bottom - y - 2)
    style.arrow("left", x, y + 11, style.amber)
    style.text(tr("effect." .. effect[1]), x + 12, y + 10, style.small, style.white, "left", width / 2 - 14)
    style.arrow("right", x + width - 8, y + 11, style.amber)
    style.text(tr("effect." .. effect[2]), x + width - 12, y + 10, style.small, style.white, "right", width / 2 - 14)
    style.box(x, y + 39, width, 6, style.line)
    for i, text in ipairs(marks) do
        local at = x + (width - 2) * (i - 1) / (#marks - 1)
        style.box(at, y + 45, 2, 6, style.dim)
        style.text(text, at, y + 55, style.small, style.grey, i == 1 and "left" or i == #marks and "right" or "centre")
    end
    if not level then return end
    local filled = math.floor((width - 4) * level)
    style.box(x, y + 39, filled, 6, style.orange, style.amber)
    style.box(x + filled, y + 33, 4, 18, style.white)
end

-- A bar for each gear, as high as the speed that the gear reaches.
local function drawGears(current)
    local count, ground = garage.gear_count(), style.top + side.height - 22
    local pitch = math.floor((side.width - 20) / count)
    style.text(tr("garage.reach"), side.x + 10, style.top + 6, style.small, style.amber, "left", side.width - 20)
    for gear = 1, count do
        local x = side.x + 12 + (gear - 1) * pitch
        local height = math.floor(128 * garage.gear_ratio_min(gear) / garage.gear_ratio(gear))
        local shade = (current or gear) == gear and style.orange or style.grey
        style.box(x, ground - height, pitch - 4, height, shade)
        style.text(tostring(gear), x + pitch / 2 - 2, ground + 3, style.small, style.white, "centre")
    end
end

local function drawTyres()
    local width = (pageWidth - 16) / 3
    drawings.sheet(style.left, middle.y, pageWidth, middle.height)
    for i, name in ipairs(kind.marks()) do
        local x, y, isFitted = style.left + 8 + (i - 1) * width, middle.y, garage.tyres() == i - 1
        drawings.tyre(x + width / 2, y + 18, i - 1)
        if isFitted then
            style.slab(x, y + 100, width, 20, style.orange, style.amber)
        else
            style.slab(x, y + 100, width, 20, style.panelDark)
        end
        style.text(name, x + width / 2, y + 103, style.small, isFitted and style.night or style.white, "centre",
            width - 6)
        style.paragraph(tr("tyres.use." .. i), x + 4, y + 128, width - 8, style.small,
            isFitted and style.white or style.grey,
            "centre")
    end
end

local function drawWings(row)
    drawings.sheet(style.left, middle.y, pageWidth, middle.height)
    style.text(tr("garage.load.air"), style.left + 12, middle.y + 6, style.small, style.amber)
    local x, ground = style.left + 34, middle.y + 138
    local front, rear = drawings.profile(x, ground, frontWing.level(), rearWing.level(),
        row == rearWing and style.grey or style.amber, row == frontWing and style.grey or style.amber)
    style.text(frontWing.value(), front, ground + 9, style.strong, style.white, "centre")
    style.text(rearWing.value(), rear, ground + 9, style.strong, style.white, "centre")
end

-- ---- Pages

local function watchMode()
    if pause.is_paused() then menu.go("menu") end
end

-- A group with few rows has room for a picture below them, `drawMiddle(row)`.
local function group(key, rows, marked, drawMiddle)
    local page = { title = key, rows = rows, width = pageWidth, rowHeight = not drawMiddle and 21 or nil,
        update = watchMode }
    function page.draw(current)
        for i, row in ipairs(page.list) do
            local level = row ~= current and row.level()
            if level then
                style.box(page.x + 2, page.y + i * page.rowHeight - 3, 2 + (pageWidth - 10) * level, 1, style.amber)
            end
        end
        if drawMiddle then drawMiddle(current) end
        drawScale(current)
        drawings.sheet(side.x, style.top, side.width, side.height)
        local parts = effects[current.key][3]
        if parts then drawings.plan(side.x + side.width / 2, style.top + 8, parts) else drawGears(current.gear) end
        drawTraits(side.x, style.top + side.height + 6, side.width, style.bottom - style.top - side.height - 8)
    end
    return menu.with(menu.action(key, function() menu.open(page) end), { marked = marked })
end

local undo = menu.action("garage.undo", function()
    garage.revert_setup()
    isChanged = false
end)
function undo.enabled() return isChanged end

local save = menu.action("garage.save", function() card.save("setup", card.raceName()) end)
local load = menu.action("garage.load", function()
    card.load("setup", function() isChanged = true end)
end)

-- Sums up the set-up that the player is about to drive with.
local function drawSummary(row)
    local x, y, width, height = weekend.picture.x, style.top, weekend.picture.width, 190
    drawings.sheet(x, y, 96, height)
    drawings.plan(x + 48, y + 14, row.marked or {})
    drawTraits(x + 102, y, width - 102, height)

    y = y + height + 8
    style.panel(x, y, width, style.bottom - y - 2)
    x, y, width = x + 12, y + (fuel.shown() and 2 or 11), width - 24
    local isDry = garage.tyres() == garage.tyres_dry
    y = style.figure(tr(kind.key), kind.value() .. (isDry and " / " .. compound.value() or ""), x, y, width)
    y = style.figure(tr("garage.group.wings"), frontWing.value() .. " / " .. rearWing.value(), x, y, width)
    for _, setting in ipairs { balance, ride, gearing, bias, fuel.shown() and fuel or nil } do
        y = style.figure(tr(setting.key), setting.value(), x, y, width)
    end
end

menu.screen {
    node = "garage",
    title = "weekend.garage",
    width = 216,
    rows = {
        group("garage.group.tyres", tyres, { "frontTyres", "rearTyres", "tank" }, drawTyres),
        group("garage.group.wings", wings, { "frontWing", "rearWing" }, drawWings),
        group("garage.group.suspension", suspension, axles),
        group("garage.group.gears", gears, { "frontTyres", "rearTyres", "rearAxle" }),
        undo, save, load, menu.action("garage.done", menu.back),
    },
    enter = function()
        garage.default_setup()
        garage.backup_setup()
        isChanged, shared.picture = false, nil
        for _, trait in ipairs(traits) do trait.before = trait.now() end
    end,
    leave = function()
        if isChanged then garage.update_server() end
        garage.default_setup()
        print(("setup wings %d %d"):format(garage.wing(garage.front), garage.wing(garage.rear)))
    end,
    update = watchMode,
    draw = function(row)
        drawSummary(row)
        weekend.drawPlace(style.left, style.top + 198, 216, 66)
        setup.drawDriverAt(style.left, 216)
    end,
}
