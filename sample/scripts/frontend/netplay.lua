-- What the screens that lead to an online game share. It needs setup.lua.
netplay = {}

local tr = style.tr

netplay.kinds = { game.mode_net_simulation, "online.race", game.mode_net_timeattack, "main.attack" }

function netplay.isRace(kind) return kind == game.mode_net_simulation end

function netplay.kindName(kind) return tr(netplay.isRace(kind) and "online.race" or "main.attack") end

function netplay.isConnected()
    local status = community.status()
    return status ~= nil and status ~= "offline" and status ~= "lost"
end

-- The host's choices for a race, which the server shows to everyone who looks at the session. Readers can't trust them:
-- any client may have written them.
function netplay.describeRace()
    community.describe(("laps %d, weather %d"):format(game.lapcount(), game.climate()))
end

local function readRace(text)
    local laps, weather = text:match("^laps (%d%d?), weather (%-?%d%d?)$")
    return tonumber(laps), tonumber(weather)
end

function netplay.drawRace(text, x, y, width)
    local laps, weather = readRace(text)
    if not laps then return y end
    return style.figure(tr("race.laps") .. " " .. laps, setup.weatherName(weather), x, y, width)
end

-- A player who takes the host's place keeps to the choices that the others have read.
function netplay.adoptRace(text)
    local laps, weather = readRace(text)
    if not laps or laps < 1 or laps > 50 or setup.weatherName(weather) == "-" then return netplay.describeRace() end
    game.lapcount(laps)
    game.climate(weather)
end

local serverRole, isOpenToNetwork = menu.stored("online role"), menu.stored("online open", 0)
local ownAddress

-- The address at which others find the player's own server, if he has started one.
function netplay.drawOwnAddress(x, y, width)
    if serverRole() ~= net.creator then return y end
    ownAddress = ownAddress or isOpenToNetwork() == 1 and community.ownaddress() or ""
    return style.figure(tr("online.address"), ownAddress ~= "" and ownAddress or tr("online.open.machine"), x, y, width)
end

-- From seconds to "1:23.456".
function netplay.lapTime(seconds) return style.time(math.floor(seconds * 1000 + 0.5)) end

-- Shortens a text to fit the room: other players' names may be any width.
function netplay.fitted(text, face, room)
    if style.width(text, face) <= room then return text end
    while #text > 0 and style.width(text .. "...", face) > room do text = text:sub(1, -2) end
    return text .. "..."
end

-- Shows the reason for the last refusal.
function netplay.tellRefusal()
    local _, reason = community.status()
    sfx.play(sfx.invalid)
    menu.tell("online.refused." .. (reason or "no server"))
end

-- Shows `text` until `isOver` returns true, and then calls `after`. The player may cancel.
function netplay.wait(text, isOver, after, cancel)
    local dialog = menu.dialog(text, {}, function()
        menu.close()
        cancel()
    end)
    dialog.prompts = { "triangle", "prompt.cancel" }
    function dialog.update()
        if graph.transition() or not isOver() then return end
        menu.close()
        after()
    end
end

-- Takes the player back to "logon" when the connection has gone.
function netplay.watchConnection()
    if not netplay.isConnected() then menu.go("logon", true) end
end

-- The connection is served in every frame, whatever lies over the page. Then `watch` is called.
function netplay.screen(page, watch)
    local update = screen.update
    function screen:update()
        community.update()
        if watch then watch() end
        update(self)
    end
    menu.screen(page)
end

-- The rows that say which car the player takes, and where he drives.
netplay.car = {
    key = "online.car",
    value = function() return game.driverinfo(game.playerdriver()).initname end,
    change = function(by)
        local cars = setup.cars()
        for number, car in ipairs(cars) do
            if car.driver == game.playerdriver() then
                local chosen = cars[(number - 1 + by) % #cars + 1]
                game.playerteam(chosen.team)
                game.playerdriver(chosen.driver)
                return
            end
        end
    end,
}

function netplay.trackRow(access)
    return {
        key = "race.track",
        value = function() return game.trackinfo(access()).trackname end,
        change = function(by) access((access() - 1 + by) % game.trackinfo() + 1) end,
    }
end

-- Beside the list: a circuit's picture, and a plate below it. Returns x, y and width of what goes on the plate.
function netplay.drawCircuit(number)
    local x, width = style.sideLeft, style.sideWidth
    local track = game.trackinfo(number)
    style.circuit(track.name, x, style.top, width, 162)
    style.panel(x, style.top + 168, width, style.bottom - style.top - 170)
    local y = style.cardHead(track.country, track.trackname, setup.countryName(track.country), x + 10,
        style.top + 178, width - 14)
    return x + 10, y, width - 20
end
