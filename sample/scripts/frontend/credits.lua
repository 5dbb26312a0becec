-- Who made what. The lines roll up through a panel, and begin again.
local speed = 22  -- pixels a second
local blockHeight = 58

local credits = {
    { "credits.game", "Ashdene Works" },
    { "credits.engine", "Ashdene Works" },
    { "credits.world", "make_disc" },
    { "credits.music", "Theme of Corvanta" },
    { "credits.scripts", "Lua" },
    { "credits.decoder", "Tremor, Ogg Vorbis" },
    { "credits.window", "SDL" },
    { "credits.films", "FFmpeg libavcodec" },
    { "credits.pictures", "libpng, zlib" },
    { "credits.network", "ENet, libsodium" },
    { "credits.records", "SQLite" },
    { "credits.thanks", "Corvanta" },
}

local rolled = 0
local roleShade, nameShade = style.colour("FFA630"), style.colour("F2F4F7")

local function drawCredits()
    local height, width = style.bottom - style.top - 2, style.listWidth
    local middle = style.left + width / 2
    style.panel(style.left, style.top, width, height)
    for i, credit in ipairs(credits) do
        local y = math.floor((i * blockHeight - 30 - rolled) % (#credits * blockHeight))
        local opacity = math.min(y - 6, height - 42 - y, 24) / 24
        if opacity > 0 then
            y = style.top + y
            style.text(style.tr(credit[1]), middle, y, style.small, style.withOpacity(roleShade, opacity), "centre",
                width)
            style.text(style.capitals(credit[2]), middle, y + 17, style.strong, style.withOpacity(nameShade, opacity),
                "centre", width)
        end
    end
end

menu.screen {
    node = "credits",
    title = "main.credits",
    help = "title.invented",
    enter = function() rolled = -20 end,
    update = function(seconds) rolled = rolled + speed * seconds end,
    draw = drawCredits,
}
