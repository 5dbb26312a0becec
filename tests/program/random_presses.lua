-- lua5.1 random_presses.lua SEED FIELDS writes the input script of somebody who doesn't know what he is doing.
local state, lastField = tonumber(arg[1]) * 7919 + 1, tonumber(arg[2])
local field, lines = 400, {}

local function below(count)  -- the same numbers on every machine
    state = state * 16807 % 2147483647
    return math.floor(state / 128) % count
end

local function oneOf(words)
    local all = {}
    for word in words:gmatch("%S+") do table.insert(all, word) end
    return all[below(#all) + 1]
end

local function act(action, delay) table.insert(lines, { field + (delay or 0), #lines, action }) end

local function tap(button, fields)
    act("pad0 tap " .. button)
    field = field + fields
end

local function hold(begin, finish, mostFields)
    act(begin)
    act(finish, 1 + below(mostFields))
end

local function anyPad() return below(5) == 0 and "pad1" or "pad0" end

local anyButton = "cross square triangle circle l1 r1 l2 r2 l3 r3 up down left right start select"

-- Each with its weight.
local habits = {
    { 60, function() tap("cross", 3 + below(40)) end },
    { 70, function() tap(oneOf("up down down down left right"), 3 + below(8)) end },
    { 12, function() tap("triangle", 3 + below(30)) end },
    { 10, function() tap("start", 3 + below(30)) end },
    { 20, function() act(anyPad() .. " tap " .. oneOf(anyButton)) end },
    { 8, function()
        local pad, button = anyPad(), oneOf(anyButton)
        hold(pad .. " press " .. button, pad .. " release " .. button, 100)
    end },
    { 4, function()  -- drives
        hold("pad0 press cross", "pad0 release cross", 800)
        field = field + below(500)
    end },
    { 4, function()
        local stick = anyPad() .. " stick " .. oneOf("lx ly rx ry")
        hold(stick .. " " .. below(256), stick .. " 128", 60)
    end },
    { 1, function()
        local pad = oneOf("pad0 pad1")
        hold(pad .. " pull", pad .. " plug " .. oneOf("analogue analogue analogue digital"), 120)
    end },
    { 2, function() hold("card0 pull", "card0 insert", 120) end },
    { 1, function() hold("keyboard plug", "keyboard type \"Ab 1\"", 30) end },
}
local weights = 0
for _, habit in ipairs(habits) do weights = weights + habit[1] end

-- Into any entry of the main menu: random presses alone would hardly ever leave the first.
act("pad1 plug analogue", -field)
tap("start", 40)
for _ = 1, below(14) do tap("down", 10) end
tap("cross", 40)

while field < lastField do
    local lot = below(weights)
    for _, habit in ipairs(habits) do
        lot = lot - habit[1]
        if lot < 0 then habit[2]() break end
    end
end
act("quit")

table.sort(lines, function(a, b) return a[1] < b[1] or a[1] == b[1] and a[2] < b[2] end)
for _, line in ipairs(lines) do print(line[1] .. " " .. line[3]) end
