-- include: setup
-- The choice of a circuit.
local tr = style.tr

local function rowOf(number)
    local track = game.trackinfo(number)
    return {
        track = track,
        text = track.trackname,
        help = function() return tr("track.help", number, game.trackinfo(), setup.countryName(track.country)) end,
        icon = function(x, y) style.flag(track.country, x, y) end,
        ticked = function() return game.track() == number end,
        choose = function()
            game.track(number)
            menu.back()
        end,
    }
end

local function drawCard(row)
    local track = row.track
    local left, width = 232, 256
    style.circuit(track.name, left, style.top, width, 200)

    local x, y = left + 10, style.top + 216
    style.lowerPanel(left, y, width)
    width = width - 20
    y = style.cardHead(track.country, track.trackname, setup.countryName(track.country), x, y, width) + 4
    y = style.figure(tr("track.length"), track.length .. " km", x, y, width)
    y = style.figure(tr("track.first"), track.firstrace, x, y, width)
    style.figure(tr("track.winner"), track.racewinner, x, y, width)
end

menu.screen {
    node = "track",
    title = "race.track",
    studio = "none",
    width = 196,
    rows = function()
        local rows = {}
        for number = 1, game.trackinfo() do rows[number] = rowOf(number) end
        return rows
    end,
    first = function(row) return row.ticked() end,
    draw = drawCard,
}
