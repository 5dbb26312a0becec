-- include: setup netplay
-- The way online: as whom, and to which server.
local lookedUp = {}  -- server and account from the settings

local isOpenToNetwork = menu.stored("online open", 0)
local storedAddress, storedIdentity = menu.stored("online address"), menu.stored("online identity")

local function address(text)
    if text then storedAddress(text) end
    return tostring(storedAddress() or lookedUp.server)
end

local function serverPassword(text)
    local kept = user_profile.community_preferences()
    if not text then return kept.game_password end
    user_profile.community_preferences(kept.game_name, text, kept.game_welcome_message, kept.preferred_team,
        kept.preferred_track)
end

-- The server's password goes only to the player's own server, and to the one whose address he had entered with it.
local passwordsAddress = menu.stored("online password's address")

local function typedServerPassword(text)
    if text then passwordsAddress(address()) end
    return serverPassword(text)
end

-- Keeps the server's password, which a profile's first logon would empty.
local function setLogon(name, password)
    local kept = serverPassword()
    user_profile.community_logon(name, password)
    serverPassword(kept)
end

local function accountName(text)
    local name, password = user_profile.community_logon()
    if text then setLogon(text, password) end
    return name ~= "" and name or lookedUp.account
end

local function accountPassword(text)
    local _, password = user_profile.community_logon()
    if text then setLogon(accountName(), text) end
    return password
end

local function identity(choice)
    if not choice then return storedIdentity() or accountName() ~= "" and "account" or "guest" end
    storedIdentity(choice)
    menu.refresh(true)
end

local function hasAccount() return identity() == "account" end

local storedGuest = menu.stored("online guest")

local function guestName(text)
    if text then storedGuest(text) end
    return tostring(storedGuest() or game.playername())
end

-- ---- What was entered here is kept between runs, even without a profile

local recalled = menu.stored("online recalled")
local storedRole = menu.stored("online role", net.creator)
local choices = {
    "online open", "online address", "online password's address", "online identity", "online guest", "online role",
}

local function remember()
    local account, password = user_profile.community_logon()
    local lines = { "account=" .. account, "password=" .. password, "server password=" .. serverPassword() }
    for _, name in ipairs(choices) do table.insert(lines, name .. "=" .. globalDataStore.getString(name)) end
    community.remember(table.concat(lines, "\n"))
end

local function recall()
    if recalled() then return end
    recalled(1)
    local kept = {}
    for name, value in community.remembered():gmatch("([^\n=]+)=([^\n]*)") do kept[name] = value end
    for _, name in ipairs(choices) do globalDataStore.addString(name, kept[name] or "") end
    if user_profile.community_logon() == "" and (kept.account or "") ~= "" then
        setLogon(kept.account, kept.password or "")
    end
    if serverPassword() == "" then serverPassword(kept["server password"] or "") end
end

-- All characters that a keyboard can type, except those that match the pattern.
local function allBut(pattern)
    local characters = {}
    for code = 32, 255 do characters[#characters + 1] = string.char(code) end
    return (table.concat(characters):gsub(pattern, ""))
end

local addressLimits = { shortest = 0, longest = 63, illegal = allBut("[%w.%-]"), help = "online.address.typing" }

local function connect(role, server)
    net.initmode(role)
    storedRole(role)
    remember()
    local target = server ~= "" and server or lookedUp.server
    local isForIt = target == "" and role == net.creator or target == tostring(passwordsAddress() or "")
    community.connect(server, isOpenToNetwork() == 1, not hasAccount() and guestName(),
        isForIt and serverPassword() or "")
    local function hasFailed() return not netplay.isConnected() end
    netplay.wait(role == net.creator and "online.wait.host" or "online.wait.join",
        function() return hasFailed() or community.sessions() end,
        function() if hasFailed() then netplay.tellRefusal() else menu.go("sessions") end end,
        community.disconnect)
end

local function host() connect(net.creator, "") end

local function join()
    if address() ~= "" then return connect(net.joiner, address()) end
    menu.type("online.address", "", function(text) connect(net.joiner, address(text)) end, addressLimits)
end

local function whenComplete(action)
    return function()
        local isComplete = accountName() ~= "" and (accountPassword() ~= "" or accountName() == lookedUp.account)
        if hasAccount() and not isComplete then return menu.tell("online.incomplete") end
        action()
    end
end

local function password(key, access, limits)
    limits.secret = true
    return menu.with(menu.text(key, access, limits), {
        value = function() return access() == "" and "-" or ("\183 "):rep(6) end,
    })
end

local function shortened(row)
    local value = row.value
    return menu.with(row, { value = function() return netplay.fitted(value(), style.plain, 124) end })
end

local rows = {
    menu.action("online.host", whenComplete(host)),
    menu.action("online.join", whenComplete(join)),
    menu.choice("online.open", isOpenToNetwork, { 0, "online.open.machine", 1, "online.open.network" }),
    shortened(menu.text("online.address", address, addressLimits)),
    password("online.serverpassword", typedServerPassword, { shortest = 0, longest = 31 }),
    menu.choice("online.identity", identity, { "guest", "online.guest", "account", "online.account" }),
    menu.with(shortened(menu.text("online.name", guestName, { shortest = 2, illegal = allBut("[%w_%-]") })),
        { help = "online.name.guest", shown = function() return not hasAccount() end }),
    menu.with(shortened(menu.text("online.name", accountName, { shortest = 2, illegal = allBut("[%w_%-]") })),
        { shown = hasAccount }),
    menu.with(password("online.password", accountPassword,
        { shortest = 6, longest = 31, help = "online.password.typing" }),
        { shown = hasAccount, enabled = function() return accountName() ~= "" end }),
}

local function drawCard(row)
    local about = row == rows[2] and "online.join" or row == rows[1] and "online.host"
        or row == rows[3] and "online.host" or row == rows[4] and "online.join" or row == rows[5] and "online.lock"
        or hasAccount() and "online.account" or "online.guest"
    style.note(about, about .. ".about")
end

netplay.screen {
    node = "logon",
    title = "main.online",
    studio = "high",
    rows = rows,
    first = function(row) return row == rows[storedRole() == net.joiner and 2 or 1] end,
    back = function() menu.finish(game.mode_none) end,
    enter = function()
        local server, account = community.settings()
        lookedUp = { server = server or "", account = account or "" }
        recall()
    end,
    -- `net.quit` is set when the screens over a game have already told the player.
    focus = function()
        if community.status() == "lost" and not net.quit() then menu.tell("online.lost") end
        net.quit(false)
        menu.awaitsLoadedGame(false)
        community.disconnect()
    end,
    draw = drawCard,
}
