-- include: setup card rules desk portrait
-- Who the player is in a new career.
local tr = style.tr

local name, country = "Alex Reedham", "Britain"
local looks = { head = 0, helmet = 1 }

local function nameAccess(value)
    name = value or name
    return name
end

local function countryAccess(value)
    country = value or country
    return country
end

local function countryRow()
    local countries, options = {}, {}
    for key in pairs(world.countries) do table.insert(countries, key) end
    table.sort(countries, function(a, b) return setup.countryName(a) < setup.countryName(b) end)
    for _, key in ipairs(countries) do
        table.insert(options, key)
        table.insert(options, function() return setup.countryName(key) end)
    end
    return menu.choice("avatar.country", countryAccess, options)
end

-- The numbers count from 0 to `last`.
local function looksRow(part, last, text)
    return {
        key = "avatar." .. part,
        value = function() return text(looks[part]) end,
        change = function(by) looks[part] = (looks[part] + by) % (last + 1) end,
    }
end

local heads, designs = careeravatar.cNumHeads, careeravatar.cNumHelmets
local headRow = looksRow("head", heads - 1, function(number) return number + 1 .. " / " .. heads end)
local helmetRow = looksRow("helmet", designs, function(number)
    return number == 0 and tr("avatar.plain") or number .. " / " .. designs
end)

local start = menu.action("avatar.start", function()
    card.replaceStandings(function()
        if not rules.newCareer(name, country) then return end
        careerplayer.playerHead(looks.head)
        careerplayer.playerHelmet(looks.helmet)
        desk.savedAs(false)
        desk.isSaved(false)
        desk.open()
    end)
end)

local function drawLicence()
    local x, y, width = style.left, style.bottom - 170, style.listWidth
    style.panel(x, y, width, 168)
    style.box(x + 8, y, width - 8, 2, style.orange, style.amber)
    style.text(style.capitals(tr("avatar.licence")), x + 12, y + 12, style.small, style.amber)
    x, width = x + 12, width - 24
    y = style.cardHead(country, name, setup.countryName(country), x, y + 38, width) + 10
    y = style.figure(tr("avatar.issuer"), tr("career.association"), x, y, width)
    y = style.figure(tr("avatar.valid"), "2004 - " .. 2003 + career.cCareerLength, x, y, width)
    style.figure(tr("race.team"), tr("career.free"), x, y, width)
end

local stageHeight = 166
local stageMiddle, helmetTop = style.sideLeft + style.sideWidth / 2, style.bottom - 2 - stageHeight
local headPlace, helmetPlace = { stageMiddle, style.top + 2, stageHeight - 2 }, { stageMiddle, helmetTop, stageHeight }
local spotlight = style.colour("4A78C8", 0.75)

local function drawStage(y, isChosen)
    local x, width = style.sideLeft, style.sideWidth
    style.panel(x, y, width, stageHeight)
    style.image("glow", x + 14, y, width - 28, stageHeight, spotlight)
    if not isChosen then return end
    style.box(x + 8, y, width - 8, 2, style.orange, style.amber)
    style.arrow("left", x + 14, y + stageHeight / 2 - 6, style.amber)
    style.arrow("right", x + width - 22, y + stageHeight / 2 - 6, style.amber)
end

menu.screen {
    node = "avatar",
    title = "career.new",
    back = "start",
    studio = "none",
    rows = function()
        return { menu.text("avatar.name", nameAccess, { longest = 15 }), countryRow(), headRow, helmetRow, start }
    end,
    first = function(row) return row == start end,
    leave = portrait.close,
    draw = function(row)
        drawLicence()
        drawStage(style.top, row == headRow)
        drawStage(helmetTop, row == helmetRow)
        portrait.draw(looks.head, looks.helmet, headPlace, helmetPlace)
    end,
}
