-- include: card racing weekend setup
-- The car's set-up. What was changed goes to the car when the player leaves.
local tr = style.tr
local isChanged

-- ---- Rows. Each has a `level()` from 0 to 1 for its bar.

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
    return {
        key = key,
        value = function() return (how.unit and tr(how.unit) or how.format):format(access() * (how.scale or 1)) end,
        level = function()
            local least, most = range()
            local level = (access() - least) / (most - least)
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

-- Of the keys of its values from 0 on. A preset reads as "custom" once one of its values is changed.
local function option(key, name, keys)
    local access = bound(name)
    return {
        key = key,
        value = function() return tr(keys[access() + 1] or "garage.custom") end,
        level = function() return keys[access() + 1] and (access() + 1) / #keys end,
        change = function(by)
            if keys[access() + 1] then access((access() + by) % #keys) else access(by > 0 and #keys - 1 or 0) end
        end,
    }
end

local function pair(list, frontKey, rearKey, name, how)
    table.insert(list, amount(frontKey, name, garage.front, how))
    table.insert(list, amount(rearKey, name, garage.rear, how))
    return list
end

local fuel = amount("garage.fuel", "fuel", nil, {
    step = 1, unit = "weekend.laps", range = function() return 3, raceweekend.strategy_maxlaps() end,
})
function fuel.shown() return racing.garageNode() == "monitor" end  -- the next session fills the tank anew

local tyres = {
    option("garage.tyres", "tyres", { "tyres.dry", "tyres.inter", "tyres.wet" }),
    option("garage.compound", "compound", { "compound.hard", "compound.soft" }),
    fuel,
}

local wings = pair({ option("garage.downforce", "downforce_priority", { "downforce.speed", "downforce.grip" }) },
    "garage.wing.front", "garage.wing.rear", "wing", { step = 1, format = "%d\176" })

local damping = { step = 100, scale = -0.001, format = "%.1f kNs/m" }
local suspension = {
    option("garage.balance", "car_balance", { "balance.understeer", "balance.oversteer" }),
    option("garage.ride", "car_ride", { "ride.soft", "ride.stiff" }),
    amount("garage.lock", "steering_lock", nil, { step = 1, format = "%d\176" }),
    amount("garage.height", "ride_height", nil, { step = 0.5, format = "%.1f cm" }),
}
pair(suspension, "garage.antiroll.front", "garage.antiroll.rear", "antiroll", { step = 5000, scale = 0.001, format = "%.0f kN/m" })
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
    row.text = tr("garage.gear", gear)
    return row
end

local function gears()
    local list = { option("garage.gearing", "gearing_bias", { "gearing.acceleration", "gearing.speed" }) }
    for gear = 1, garage.gear_count() do table.insert(list, gearRow(gear)) end
    table.insert(list, option("garage.discs", "braketype", { "discs.thin", "discs.medium", "discs.thick" }))
    table.insert(list, amount("garage.bias", "brakebias", 1, { step = 1, unit = "garage.bias.unit" }))
    table.insert(list, amount("garage.bias.other", "brakebias", 0, { step = 1, unit = "garage.bias.unit" }))
    return list
end

-- ---- Pages

local function watchMode()
    if pause.is_paused() then menu.go("menu") end
end

local function group(key, rows)
    local page = { title = key, rows = rows, width = 320, update = watchMode }
    function page.draw(current)
        local x = page.x + page.width + 4
        for i, row in ipairs(page.list) do
            local y = page.y + (i - 1) * page.rowHeight
            style.slab(x, y, style.right - x, page.rowHeight - 2, style.panelDark)
            local level = row.level()
            style.bar(x + 11, y + 7, 120, level and (1 + 14 * level) / 15 or 0, row == current and style.orange or style.grey)
        end
    end
    return menu.with(menu.action(key, function() menu.open(page) end), { group = rows })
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

-- What the group under the cursor holds now.
local function drawSummary(row)
    if not row.group then return end
    local x, y, width = weekend.picture.x, style.top, weekend.picture.width
    local shown = {}
    for _, value in ipairs(type(row.group) == "function" and row.group() or row.group) do
        if not value.shown or value.shown() then table.insert(shown, value) end
    end
    style.panel(x, y, width, 19 * #shown + 46)
    style.text(style.capitals(tr(row.key)), x + 12, y + 10, style.strong, style.amber, "left", width - 24)
    y = y + 34
    for _, value in ipairs(shown) do y = style.figure(value.text or tr(value.key), value.value(), x + 12, y, width - 24) end
end

menu.screen {
    node = "garage",
    title = "weekend.garage",
    width = 216,
    rows = {
        group("garage.group.tyres", tyres), group("garage.group.wings", wings),
        group("garage.group.suspension", suspension), group("garage.group.gears", gears),
        undo, save, load, menu.action("garage.done", menu.back),
    },
    enter = function()
        garage.default_setup()
        garage.backup_setup()
        isChanged, shared.picture = false, nil
    end,
    leave = function()
        if isChanged then garage.update_server() end
        garage.default_setup()
        print(("setup wings %d %d"):format(garage.wing(garage.front), garage.wing(garage.rear)))
    end,
    update = watchMode,
    draw = function(row)
        drawSummary(row)
        setup.drawDriverAt(style.left, 216)
    end,
}
