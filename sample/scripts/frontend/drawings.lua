-- The garage's drawings of the player's car and its parts, in his team's colours.
drawings = {}

local rubber, tread, carbon = style.colour("11151C"), style.colour("39424F"), style.colour("56647C")
local paper, grid = style.colour("34507F", 0.75), style.colour("9FB0C8", 0.1)
local glow = style.colour("FFA630")
local liveries = {}

local function livery()
    local team = game.playerteam()
    local colours = world.teams[team].colours
    liveries[team] = liveries[team] or { style.colour(colours[1]), style.colour(colours[2]), style.colour(colours[3]) }
    return unpack(liveries[team])
end

-- ---- Shapes

-- The x about which a drawing keeps its shape on a wide display, which stretches pixels.
local axis

local function placed(x)
    local offset = style.across(x - axis)
    return axis + (offset < 0 and math.ceil(offset - 0.5) or math.floor(offset + 0.5))
end

-- Returns x and width as they are drawn.
local function shaped(x, width)
    local left = placed(x)
    return left, math.max(placed(x + width) - left, 1)
end

local function box(x, y, width, height, shade)
    local left, shown = shaped(x, width)
    style.box(left, y, shown, height, shade)
end

-- Half of a rectangle. `corner` names the corner with the right angle.
local function wedge(corner, x, y, width, height, shade)
    local isLeft, isTop = corner:find("left"), corner:find("top")
    local left, shown = shaped(x, width)
    style.image("slope", left, y, shown, height, shade, isLeft and 8 or 0, isTop and 32 or 0, isLeft and -8 or 8,
        isTop and -32 or 32)
end

-- A trapezium that reaches `top` to either side of x at its top, and `bottom` at its bottom.
local function taper(x, y, height, top, bottom, shade)
    local inner, flare, edge = math.min(top, bottom), math.abs(top - bottom), top > bottom and "top" or "bottom"
    box(x - inner, y, 2 * inner, height, shade)
    if flare == 0 then return end
    wedge(edge .. " right", x - inner - flare, y, flare, height, shade)
    wedge(edge .. " left", x + inner, y, flare, height, shade)
end

-- Round on the screen, whose pixels are wider than high.
local function disc(x, y, radius, shade)
    for line = -radius, radius - 1 do
        local half = math.floor(0.75 * math.sqrt(radius ^ 2 - (line + 0.5) ^ 2) + 0.5)
        box(x - half, y + line, 2 * half, 1, shade)
    end
end

local function outline(x, y, width, height, shade)
    box(x, y, width, 2, shade)
    box(x, y + height - 2, width, 2, shade)
    box(x, y + 2, 2, height - 4, shade)
    box(x + width - 2, y + 2, 2, height - 4, shade)
end

-- Squared paper to draw on.
function drawings.sheet(x, y, width, height)
    local across = style.across(12)
    style.panel(x, y, width, height, paper)
    for column = across, width - 8, across do style.box(x + column, y, 1, height, grid) end
    for row = 16, height - 8, 16 do style.box(x, y + row, width, 1, grid) end
end

-- ---- The car from above

-- The x, y, width and height of each part on the right half of the car, from its middle and its nose.
local parts = {
    frontWing = { 0, 2, 25, 13 },
    rearWing = { 0, 147, 18, 15 },
    frontTyres = { 20, 23, 12, 24 },
    rearTyres = { 19, 123, 14, 25 },
    frontAxle = { 0, 27, 20, 16 },
    rearAxle = { 0, 127, 19, 16 },
    tank = { 0, 88, 11, 20 },
    floor = { 0, 66, 23, 56 },
}

local function drawWheels(x, y, wheel)
    local out, down, width, height = unpack(wheel)
    box(x - out, y + down + 6, 2 * out, 2, carbon)
    box(x - out, y + down + 16, 2 * out, 2, carbon)
    for side = 0, 1 do
        local middle = x + (2 * side - 1) * (out + width / 2)
        box(middle - width / 2, y + down + 1, width, height - 2, rubber)
        box(middle - width / 2 + 1, y + down, width - 2, height, rubber)
        for groove = -4, 2, 3 do box(middle + groove, y + down + 2, 1, height - 4, tread) end
    end
end

local function drawWing(x, y, wing, shade, plateShade)
    local _, down, half, height = unpack(wing)
    box(x - half, y + down + 1, 2 * half, height - 2, shade)
    box(x - half, y + down + 7, 2 * half, 1, rubber)
    box(x - half, y + down, 2, height, plateShade)
    box(x + half - 2, y + down, 2, height, plateShade)
end

local function mark(x, y, part)
    local out, down, width, height = unpack(part)
    style.withOpacity(glow, 0.8 + 0.2 * math.sin(5 * os.clock()))
    if out == 0 then return outline(x - width - 3, y + down - 3, 2 * width + 6, height + 6, glow) end
    outline(x + out - 3, y + down - 3, width + 6, height + 6, glow)
    outline(x - out - width - 3, y + down - 3, width + 6, height + 6, glow)
end

-- The car is 162 long and has its nose at x, y. The parts whose names are in `marked` get a frame.
function drawings.plan(x, y, marked)
    local paint, trim, accent = livery()
    axis = x
    taper(x, y + 56, 14, 8, 22, rubber)
    box(x - 22, y + 70, 44, 51, rubber)
    drawWheels(x, y, parts.frontTyres)
    drawWheels(x, y, parts.rearTyres)
    drawWing(x, y, parts.frontWing, trim, paint)
    taper(x, y, 40, 2, 6, paint)
    taper(x, y + 40, 32, 6, 9, paint)
    taper(x, y + 72, 6, 17, 20, paint)
    taper(x, y + 78, 20, 20, 20, paint)
    taper(x, y + 98, 28, 20, 8, paint)
    taper(x, y + 126, 22, 8, 4, paint)
    for side = 0, 1 do
        box(x - 17 + 27 * side, y + 72, 7, 2, rubber)
        box(x - 18 + 32 * side, y + 80, 4, 18, trim)
        box(x - 13 + 22 * side, y + 60, 4, 2, accent)
    end
    taper(x, y + 8, 44, 1, 3, trim)
    taper(x, y + 58, 8, 3, 5, rubber)
    taper(x, y + 66, 16, 5, 5, rubber)
    disc(x, y + 75, 5, style.white)
    taper(x, y + 85, 52, 4, 1, trim)
    drawWing(x, y, parts.rearWing, trim, paint)
    for _, name in ipairs(marked) do mark(x, y, parts[name]) end
end

-- ---- The car from the side

local function drawLoad(x, tip, level, shade)
    local length = 6 + math.floor(30 * level)
    box(x - 2, tip - 8 - length, 4, length, shade)
    style.arrow("down", placed(x) - 6, tip - 8, shade)
end

-- The car is 236 long, with its nose at x and the ground at y. The wings are as steep as their levels from 0 to 1,
-- under arrows in the given shades that are as long as the wings' loads. Returns the x of both arrows.
function drawings.profile(x, y, front, rear, frontShade, rearShade)
    local paint, trim, accent = livery()
    axis = x + 118
    box(x - 16, y, 268, 2, style.line)
    box(x + 70, y - 9, 140, 5, rubber)
    disc(x + 112, y - 43, 8, style.white)
    box(x + 106, y - 46, 7, 4, rubber)
    wedge("bottom right", x + 4, y - 38, 80, 16, paint)
    box(x + 4, y - 22, 80, 4, paint)
    wedge("top right", x + 40, y - 18, 44, 9, paint)
    box(x + 84, y - 38, 116, 29, paint)
    box(x + 122, y - 62, 14, 24, paint)
    box(x + 122, y - 59, 3, 8, rubber)
    wedge("bottom left", x + 136, y - 62, 64, 24, paint)
    box(x + 100, y - 30, 3, 19, rubber)
    box(x + 103, y - 27, 78, 8, trim)
    box(x + 103, y - 18, 78, 2, accent)
    box(x + 220, y - 44, 4, 24, carbon)
    for axle = 46, 200, 154 do
        disc(x + axle, y - 21, 21, rubber)
        disc(x + axle, y - 21, 11, style.grey)
        disc(x + axle, y - 21, 8, tread)
    end

    local frontRise, rearRise = 5 + math.floor(9 * front), 6 + math.floor(14 * rear)
    box(x, y - 6, 28, 3, trim)
    wedge("bottom right", x, y - 6 - frontRise, 28, frontRise, trim)
    box(x + 210, y - 46, 26, 4, trim)
    wedge("bottom right", x + 210, y - 46 - rearRise, 26, rearRise, trim)
    drawLoad(x + 14, y - 30, front, frontShade)
    drawLoad(x + 223, y - 66, rear, rearShade)
    return placed(x + 14), placed(x + 223)
end

-- ---- A tyre's tread, 44 x 72, with the middle of its top at x, y. `kind` is a number of the garage's.

function drawings.tyre(x, y, kind)
    axis = x
    taper(x, y, 5, 18, 22, rubber)
    taper(x, y + 5, 62, 22, 22, rubber)
    taper(x, y + 67, 5, 22, 18, rubber)
    local left, width = shaped(x - 20, 40)
    style.gradient(left, y + 4, width, 24, rubber, tread)
    style.gradient(left, y + 28, width, 40, tread, rubber)
    if kind == garage.tyres_dry then
        for groove = -13, 11, 8 do box(x + groove, y, 2, 72, rubber) end
        return
    end
    local cut = kind == garage.tyres_wet and 3 or 1
    box(x - cut, y, 2 * cut, 72, rubber)
    for down = 4, 58, 9 do
        for step = 0, 3 do
            box(x + 5 * step, y + down + 2 * step, 5, cut + 1, rubber)
            box(x - 5 * step - 5, y + down + 2 * step, 5, cut + 1, rubber)
        end
    end
end
