-- include: setup card rules desk
-- Who the player is in a new career.
local tr = style.tr

local name, country = "Alex Reedham", "Britain"

local function nameAccess(value)
    if value and value:find("%S") then name = value:match("^%s*(.-)%s*$") end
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

local start = menu.action("avatar.start", function()
    desk.replaceRunning(function()
        if rules.newCareer(name, country) then desk.open() end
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

menu.screen {
    node = "avatar",
    title = "career.new",
    back = "start",
    rows = function() return { menu.text("avatar.name", nameAccess, { longest = 15 }), countryRow(), start } end,
    first = function(row) return row == start end,
    draw = drawLicence,
}
