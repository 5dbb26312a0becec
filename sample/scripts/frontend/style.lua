-- The look of all menus: colours, fonts, distances and the pieces that screens are drawn from.
-- Places are whole pixels from the top left of a screen of 512 x 512, whose pixels are a third wider than high.
-- There is one `style` for all screens: the first to include this makes it.
if style then return end
local style = {}
_G.style = style

-- ---- Distances

style.size = 512
style.left, style.right = 24, 488      -- nothing that matters lies outside
style.top, style.bottom = 88, 426      -- of what is between the title bar and the line of help
style.rowHeight = 24
style.listWidth = 244
style.sideLeft = 280                   -- of what stands beside a list
style.sideWidth = style.right - style.sideLeft

-- ---- Colours

-- From "RRGGBB" and an opacity of 0 to 1. Plain quads take `flat`, and textures are multiplied by `tint`.
function style.colour(hex, opacity)
    local function byte(at) return tonumber(hex:sub(at, at + 1), 16) end
    local r, g, b, a = byte(1), byte(3), byte(5), 128 * (opacity or 1)
    return { flat = colour(r, g, b, a), tint = colour((r + 1) / 2, (g + 1) / 2, (b + 1) / 2, a) }
end

-- Changes a colour of the caller's own, and returns it.
function style.withOpacity(shade, opacity)
    shade.flat.a, shade.tint.a = 128 * opacity, 128 * opacity
    return shade
end

style.white = style.colour("F2F4F7")
style.grey = style.colour("9FB0C8")
style.dim = style.colour("5A6B88")
style.night = style.colour("0E1726")
style.orange = style.colour("FF7A1A")
style.amber = style.colour("FFA630")
style.yellow = style.colour("FFD84A")
style.green = style.colour("4FE0A8")
style.red = style.colour("FF5A5A")
style.panelBlue = style.colour("1C2A45", 0.85)
style.rowBlue = style.colour("283C63", 0.85)
style.panelDark = style.colour("0A111E", 0.8)
style.stripe = style.colour("9FB0C8", 0.07)
style.line = style.colour("9FB0C8", 0.22)
style.clear = style.colour("0E1726", 0)
style.untinted = style.colour("FFFFFF")
local noLine, shadow = style.colour("9FB0C8", 0), style.colour("050912", 0.85)

-- ---- Texts

local reported = {}
local function reportOnce(line)
    if not reported[line] then print(line) end
    reported[line] = true
end

-- The text of a key in the player's language. Further arguments fill its "%s" and "%d".
function style.tr(key, ...)
    local text = localised.string(key)
    if text == key then reportOnce("untranslated: " .. key) end
    return ... and text:format(...) or text
end

function style.hasText(key) return localised.string(key) ~= key end

function style.capitals(text)
    return (text:upper():gsub("[\224-\246\248-\254]", function(letter) return string.char(letter:byte() - 32) end))
end

-- "1:02:03.456" from milliseconds, without hours and minutes where there are none.
function style.time(milliseconds)
    local whole, thousandths = math.floor(milliseconds / 1000), milliseconds % 1000
    local hours, minutes, seconds = math.floor(whole / 3600), math.floor(whole / 60) % 60, whole % 60
    if hours > 0 then return ("%d:%02d:%02d.%03d"):format(hours, minutes, seconds, thousandths) end
    if minutes > 0 then return ("%d:%02d.%03d"):format(minutes, seconds, thousandths) end
    return ("%d.%03d"):format(seconds, thousandths)
end

function style.lapsDown(laps) return style.tr(laps == 1 and "standings.lap" or "standings.laps", "+" .. laps) end

local function font(name, height)
    local letters = pen("FrontEnd/Fonts/" .. name .. ".font")
    letters:alignv(pen.aligntop)
    return { pen = letters, height = height }
end
style.heading = font("heading", 28)
style.strong = font("strong", 18)  -- slanted, for capitals
style.plain = font("plain", 18)
style.small = font("small", 14)

local alignments = { left = pen.alignleft, centre = pen.aligncentre, right = pen.alignright }
local place = point()

function style.width(text, face) return face.pen:width(text) end

-- One line with its top at y. `align` is "left", "centre" or "right". A text wider than `room` is reported.
function style.text(text, x, y, face, shade, align, room)
    local letters = face.pen
    if room and letters:width(text) > room then reportOnce("too wide: " .. text) end
    place.x, place.y = x, style.size - y
    letters:position(place)
    letters:alignh(alignments[align or "left"])
    letters:colour((shade or style.white).tint)
    letters:draw(text)
end

function style.lines(text, width, face) return face.pen:paginate(text, width) or {} end

-- Lines of at most this width. Returns the y below them.
function style.paragraph(text, x, y, width, face, shade, align)
    for _, line in ipairs(style.lines(text, width, face)) do
        style.text(line, align == "centre" and x + width / 2 or x, y, face, shade, align, width)
        y = y + face.height + 2
    end
    return y
end

-- ---- Quads

local plainQuad, pictureQuad, area, window = sprite(), sprite(), rectangle(), rectangle()

local function drawQuad(quad, x, y, width, height)
    area.x, area.y, area.w, area.h = x, style.size - y - height, width, height
    quad:rectangle(area)
    quad:draw()
end

-- With a second colour the box shades from left to right.
function style.box(x, y, width, height, shade, rightShade)
    plainQuad:colour(shade.flat)
    if rightShade then
        plainQuad:colourtr(rightShade.flat)
        plainQuad:colourbr(rightShade.flat)
    end
    drawQuad(plainQuad, x, y, width, height)
end

function style.gradient(x, y, width, height, topShade, bottomShade)
    plainQuad:colour(topShade.flat)
    plainQuad:colourbl(bottomShade.flat)
    plainQuad:colourbr(bottomShade.flat)
    drawQuad(plainQuad, x, y, width, height)
end

local textures = {}

-- A texture by its name in "Frontend/Textures/Menu/", or by a whole path with its ending. It is loaded when first used.
function style.texture(name)
    if not textures[name] then
        local loaded = texture(name:find(".", 1, true) and name or "Frontend/Textures/Menu/" .. name .. ".mip")
        loaded:wrapu(false)
        loaded:wrapv(false)
        textures[name] = loaded
    end
    return textures[name]
end

-- A texture, or the part of it that begins at texel u, v. A negative number of texels mirrors it.
function style.image(name, x, y, width, height, shade, u, v, texelsAcross, texelsDown)
    local picture = style.texture(name)
    if u then
        local across, down = picture:width(), picture:height()
        texelsAcross, texelsDown = texelsAcross or width, texelsDown or height
        window.x, window.y = u / across, 1 - (v + texelsDown) / down
        window.w, window.h = texelsAcross / across, texelsDown / down
    else
        window.x, window.y, window.w, window.h = 0, 0, 1, 1
    end
    pictureQuad:texture(picture)
    pictureQuad:sts(window)
    pictureQuad:colour((shade or style.untinted).tint)
    drawQuad(pictureQuad, x, y, width, height)
end

-- The width at which something keeps its shape, since a wide display stretches pixels.
function style.across(width) return game.widescreen() and width * 3 / 4 or width end

-- A part of a texture that keeps its shape, in the middle of its place.
local function shaped(name, x, y, width, height, u, v)
    local shown = style.across(width)
    style.image(name, x + (width - shown) / 2, y, shown, height, nil, u, v, width, height)
end

-- A circuit's map, on a sky that a wide display shows more of at both sides.
function style.circuit(name, x, y, width, height)
    local across = 256 * 256 / style.across(256)
    style.image("Tracks/" .. name, x, y, width, height, nil, (256 - across) / 2, 28, across, 200)
    style.box(x, y + height, width, 2, style.orange, style.amber)
end

-- ---- Pieces

-- A plate with two corners cut off.
function style.panel(x, y, width, height, shade)
    shade = shade or style.panelBlue
    style.image("corner", x, y, 8, 8, shade)
    style.box(x + 8, y, width - 8, 8, shade)
    style.box(x, y + 8, width, height - 16, shade)
    style.box(x, y + height - 8, width - 8, 8, shade)
    style.image("corner", x + width - 8, y + height - 8, 8, 8, shade, 8, 8, -8, -8)
    style.box(x + 6, y, width - 6, 1, style.line, noLine)
end

-- A panel down to the line of help, for contents that begin at y.
function style.lowerPanel(x, y, width) style.panel(x, y - 10, width, style.bottom - y + 8) end

-- A bar that leans like the headings.
function style.slab(x, y, width, height, shade, rightShade)
    local lean = math.floor(height / 5 + 0.5)
    style.image("slope", x, y, lean, height, shade)
    style.box(x + lean, y, width - 2 * lean, height, shade, rightShade)
    style.image("slope", x + width - lean, y, lean, height, rightShade or shade, 8, 32, -8, -32)
end

function style.cursor(x, y, width, height)
    style.slab(x - 4, y, width + 8, height, style.orange, style.amber)
end

function style.rule(x, y, width) style.box(x, y, width, 1, style.line) end

local bands = style.colour("3C5A96", 0.13)

-- The studio's wall with its drifting bands, over the whole screen.
function style.wall()
    style.texture("bands"):wrapu(true)
    style.texture("bands"):wrapv(true)
    style.texture("wall"):filtermag(texture.nearest)  -- it is smooth enough, and this is cheaper
    style.image("wall", 0, 0, style.size, style.size)
    style.image("bands", 0, 0, style.size, style.size, bands, os.clock() * -3 % 128, 0, 200, 256)
end

-- Darkens what lies below, such as a race.
local veil = style.colour("060B16")
function style.darken(opacity) style.box(0, 0, style.size, style.size, style.withOpacity(veil, opacity)) end

-- The bars at the top and the bottom, on which title, help and prompts stand.
function style.frame()
    style.gradient(0, 0, style.size, 72, shadow, style.panelDark)
    style.box(0, 72, 200, 2, style.orange, style.amber)
    style.box(200, 72, style.size - 200, 2, style.line, noLine)
    style.gradient(0, 434, style.size, style.size - 434, style.panelDark, shadow)
    style.box(0, 434, style.size, 1, style.line, noLine)
    shaped("badge", style.right - 96, 38, 96, 24, 0, 0)
end

function style.title(text)
    style.slab(style.left, 39, 9, 22, style.orange)
    style.slab(style.left + 8, 39, 9, 22, style.amber)
    style.text(style.capitals(text), style.left + 24, 36, style.heading, style.white, "left", 336)
end

function style.help(text)
    style.text(text, style.left, 443, style.small, style.grey, "left", style.right - style.left)
end

local function keyText(key) return style.hasText("key." .. key) and style.tr("key." .. key) or key end

-- The text of the key that presses a button. Of several it is the first, but the last of those that lead back: the
-- first is for the camera.
function style.key(button)
    local keys = { game.keys(button == "camera" and "triangle" or button) }
    return keyText(keys[button == "triangle" and #keys or 1] or "none")
end

-- Four keys with arrows are called that.
local function keysOfPair(first, second)
    local both = "key." .. (game.keys(first) or "") .. (game.keys(second) or "")
    return style.hasText(both) and style.tr(both) or style.key(first) .. " " .. style.key(second)
end

-- The signs of the pad's buttons: their places on the sheet, and the two buttons of those that stand for a pair.
local buttons = {
    cross = { 0 }, triangle = { 1 }, square = { 2 }, circle = { 3 }, start = { 4 }, sideways = { 5, "left", "right" },
    shoulders = { 6, "l1", "r1" }, vertical = { 7, "up", "down" }, l2 = { 8 }, r2 = { 9 }, l3 = { 10 }, stick = { 11 },
    select = { 12 }, camera = { 1 },
}

-- A button's sign with its key on the keyboard. Returns the x after them.
function style.button(name, x, y)
    local place, first, second = unpack(buttons[name])
    local key = first and keysOfPair(first, second) or style.key(name)
    local width = style.width(key, style.small) + 8
    shaped("buttons", x, y, 16, 20, 16 * place, 0)
    style.box(x + 19, y + 2, width, 16, style.line)
    style.box(x + 19, y + 17, width, 1, style.dim)
    style.text(key, x + 23, y + 3, style.small, style.grey)
    return x + 19 + width
end

-- Buttons and the keys of their texts in turn: { "cross", "prompt.select", "triangle", "prompt.back" }
function style.prompts(list, y)
    local x = style.left
    y = y or 468
    for i = 1, #list, 2 do
        local text = style.tr(list[i + 1])
        x = style.button(list[i], x, y) + 6
        style.text(text, x, y + 3, style.small, style.white, "left", style.right - x)
        x = x + style.width(text, style.small) + 16
    end
end

-- A flag by its country's name: 16 x 12, or 48 x 40 if it is `large`.
function style.flag(country, x, y, large)
    local name = "Flags/" .. world.countries[country]
    if large then
        shaped(name, x, y, 48, 40, 0, 0)
    else
        shaped(name, x, y, 16, 12, 0, 48)
    end
end

local teamShades = {}

-- A team's three colours side by side, 17 wide.
function style.teamColours(team, x, y, height)
    if not teamShades[team] then
        teamShades[team] = {}
        for i, hex in ipairs(world.teams[team].colours) do teamShades[team][i] = style.colour(hex) end
    end
    local shades = teamShades[team]
    style.box(x, y, 17, height, style.dim)
    style.box(x + 1, y + 1, 8, height - 2, shades[1])
    style.box(x + 9, y + 1, 4, height - 2, shades[2])
    style.box(x + 13, y + 1, 3, height - 2, shades[3])
end

-- A bar 10 high, filled to a share from 0 to 1 in steps that are 8 wide.
function style.bar(x, y, width, share, shade, emptyShade)
    local steps = math.floor(width / 8)
    for step = 1, steps do
        local isLit = step - 0.5 <= share * steps
        style.box(x + 8 * (step - 1), y, 6, 10, isLit and (shade or style.orange) or emptyShade or style.line)
    end
end

-- 8 x 12, pointing "left" or "right", or 12 x 8 pointing "up" or "down".
function style.arrow(direction, x, y, shade)
    if direction == "left" or direction == "right" then
        style.image("arrows", x, y, 8, 12, shade, direction == "left" and 8 or 0, 0, direction == "left" and -8 or 8)
    else
        style.image("arrows", x, y, 12, 8, shade, 16, direction == "up" and 8 or 0, 12, direction == "up" and -8 or 8)
    end
end

function style.tick(x, y, shade) style.image("tick", x, y, 16, 16, shade) end

-- A name at the left and its value at the right, with a line below. Returns the y of the next.
function style.figure(name, value, x, y, width)
    value = tostring(value)
    style.text(value, x + width, y + 2, style.small, style.white, "right")
    style.text(name, x, y + 2, style.small, style.grey, "left", width - style.width(value, style.small) - 6)
    style.rule(x, y + 18, width)
    return y + 19
end

-- The top of a card: a large flag, a name and a line below it. Returns the y of what follows.
function style.cardHead(country, name, line, x, y, width)
    style.flag(country, x, y, true)
    style.text(style.capitals(name), x + 56, y + 2, style.strong, style.white, "left", width - 56)
    style.text(line, x + 56, y + 23, style.small, style.amber, "left", width - 56)
    return y + 46
end

-- Beside a list, below the car: a heading and a paragraph, by their keys. Returns the x and the width of both.
function style.note(headingKey, textKey)
    local x, y, width = style.sideLeft + 12, 262, style.sideWidth - 24
    style.lowerPanel(style.sideLeft, y, style.sideWidth)
    style.text(style.capitals(style.tr(headingKey)), x, y, style.strong, style.white, "left", width)
    style.paragraph(style.tr(textKey), x, y + 24, width, style.small, style.grey)
    return x, width
end

-- A table across the screen, with room for 20 rows. Rows whose numbers follow as further arguments stand out. A column
-- has the key of its `title`, its `x` and `align`, and either the `field` of a row or `draw(row, x, y, shade)`.
function style.table(columns, rows, ...)
    local isMarked = {}
    for _, number in pairs { ... } do isMarked[number] = true end
    local x, width, height = style.left, style.right - style.left, 16
    local y = style.top + height
    style.panel(x, style.top - 4, width, (#rows + 1) * height + 8)
    for _, column in ipairs(columns) do
        if column.title then
            style.text(style.tr(column.title), column.x, style.top - 1, style.small, style.amber, column.align)
        end
    end
    for number, row in ipairs(rows) do
        local shade = isMarked[number] and style.night or style.white
        if isMarked[number] then
            style.cursor(x, y, width, height)
        elseif number % 2 == 1 then
            style.box(x, y, width, height, style.stripe)
        end
        for _, column in ipairs(columns) do
            if column.draw then
                column.draw(row, column.x, y, shade)
            else
                style.text(row[column.field] or "-", column.x, y + 1, style.small, shade, column.align)
            end
        end
        y = y + height
    end
end

-- Running lights for a wait, 56 wide.
function style.busy(x, y)
    local lit = math.floor(os.clock() * 8) % 7
    for i = 0, 6 do style.slab(x + 8 * i, y, 8, 10, i == lit and style.orange or style.line) end
end
