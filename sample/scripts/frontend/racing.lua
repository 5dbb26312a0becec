-- What the screens over a race know of it.
racing = {}

-- A player who is still tapping the throttle when a screen opens must not press its button with that.
local promptDelay = 0.7  -- s
local asksFrom = math.huge
function racing.awaitNewPress() asksFrom = os.clock() + promptDelay end
function racing.takesPress() return os.clock() >= asksFrom end

local ended = 7  -- a state of the mode that has no name in `pause`

function racing.hasEnded()
    local state = pause.server_state()
    if state and menu.awaitsLoadedGame() then menu.awaitsLoadedGame(false) end
    return state == nil or state == ended
end

function racing.hasLostConnection() return pause.server_state() == pause.server_netconnectlost end

-- A game that has ended no longer draws anything.
function menu.ground()
    if racing.hasEnded() or racing.hasLostConnection() then style.wall() end
end

function racing.isDemonstration() return game.gamemode() == game.mode_demonstration end

-- A replay of this race, or one from the memory card.
function racing.isReplay() return pause.option_enabled(pause.stop_replay) or menu.showsSavedReplay() end

-- Says why the keyboard doesn't drive.
function racing.drawTypingHint(top)
    style.text(style.tr("keyboard.typing"), style.size / 2, top + 7, style.small, style.white, "centre",
        style.right - style.left)
end

function racing.isTestDrive() return game.gamemode() == game.mode_testdrive end

-- A career's test, which the player can leave but not restart.
function racing.isTestDay()
    return game.gamemode() == game.mode_career_timeattack_singlelapturns
        or game.gamemode() == game.mode_career_timeattack_multilapturn
end

function racing.isTimeAttack()
    return game.gamemode() == game.mode_timeattack or game.gamemode() == game.mode_timeattack_multip
end

-- The node that a weekend or a test drive asks for; nil while the player drives, and in other games.
function racing.garageNode()
    local overlay = raceweekend.overlay_mode() or raceweekend.overlay_none
    if overlay == raceweekend.overlay_mainscreen then return "sessions" end
    if overlay ~= raceweekend.overlay_none then return "monitor" end
end

-- For each player his row in the results, or false until he has one.
function racing.places()
    local places = {}
    for player = 1, math.max(game.playercount(), 1) do places[player] = pause.player_position(player) or false end
    return places
end

local function hasAnyPlace()
    for _, place in ipairs(racing.places()) do
        if place then return true end
    end
    return false
end

-- Leaves a game that has ended: goes to its results if it has any, otherwise ends the graph.
function racing.leave()
    menu.showsSavedReplay(false)
    menu.stored("last place")(pause.player_position(1) or false)  -- for a season
    if racing.isTimeAttack() then menu.hasUnsavedTopTen(pause.has_timeattack_topten_changed() and 1) end
    if racing.isTestDrive() or hasAnyPlace() and not racing.isDemonstration() then
        menu.go("results")
    else
        menu.finish()
    end
end
