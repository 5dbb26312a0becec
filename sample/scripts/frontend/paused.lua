-- include: card racing setup
-- The pause menu.

-- Sends an event, then goes back to the race if it runs again. Otherwise the menu shows what can be done now.
local function send(event)
    pause.event(event)
    if racing.hasEnded() then
        racing.leave()
    elseif pause.is_paused() then
        menu.refresh()
    else
        menu.go("idle")
    end
end

-- A row that is shown when the mode offers its event. Without an `action` it sends the event.
local function entry(key, event, action)
    return {
        key = key,
        shown = function() return pause.option_enabled(event) end,
        choose = action or function() send(event) end,
    }
end

local function only(condition, row)
    local isOffered = row.shown
    return menu.with(row, { shown = function() return condition() and isOffered() end })
end

local function isOnline() return game.gamemode() == game.mode_net_timeattack end
local function isAlone() return game.gamemode() == game.mode_timeattack or isOnline() end
local function isInTurns() return not isAlone() end
local function isNoTimeAttack() return not racing.isTimeAttack() end
local function isNoTestDay() return not racing.isTestDay() end

local function stopWatching()
    pause.event(pause.stop_replay)
    send(pause.continue)
end

local function isAnybodyRacing()
    for _, place in ipairs(racing.places()) do
        if not place then return true end
    end
    return false
end

-- An action that asks first if the player would lose what he has driven. There is nothing to lose in a replay, or once
-- every player has his place in the results.
local function asking(event, question)
    return function()
        local function go() send(event) end
        if isAnybodyRacing() and not racing.isReplay() then menu.ask(question(), go) else go() end
    end
end

local function restartQuestion() return racing.isTimeAttack() and "pause.ask.attack" or "pause.ask.restart" end

local quitQuestions = {
    [game.mode_arcade_1p_season] = "pause.ask.season",
    [game.mode_raceweekend_season] = "weekend.quit.askseason",
    [game.mode_raceweekend_career] = "weekend.quit.askcareer",
}

local function quitQuestion()
    return racing.isTestDay() and "pause.ask.testday" or quitQuestions[game.gamemode()] or "pause.ask.quit"
end

local function continueHelp()
    if racing.isReplay() then return style.tr("pause.continue.replay") end
    local stops = raceweekend.current_session() == raceweekend.session_race and { raceweekend.strategy() } or {}
    if #stops == 0 then return style.tr("pause.continue.help") end
    return style.tr(#stops == 1 and "pause.continue.stop" or "pause.continue.stops", table.concat(stops, ", "))
end

local function restart(key, event) return entry(key, event, asking(event, restartQuestion)) end
local function quit(key) return entry(key, pause.quit, asking(pause.quit, quitQuestion)) end

local entries = {
    menu.with(entry("pause.continue", pause.continue), { help = continueHelp }),
    entry("pause.replay", pause.replay),
    only(isNoTimeAttack, entry("pause.stopreplay", pause.stop_replay)),
    only(racing.isTimeAttack, entry("pause.stopwatch", pause.stop_replay, stopWatching)),
    entry("pause.savereplay", pause.save_replay, function() card.save("replay", card.raceName()) end),
    restart("pause.restart", pause.restart),
    restart("pause.restart", pause.restart_race),
    entry("pause.garage", pause.jump_to_garage),
    entry("pause.abandon", pause.abandon_qualification_lap),
    restart("pause.restartsession", pause.restart_session),
    only(isInTurns, entry("pause.skipturn", pause.skip_turn)),
    menu.with(only(isAlone, entry("pause.newrun", pause.skip_turn)), {
        help = function() return style.tr(isOnline() and "pause.newrun.online" or "pause.newrun.help") end,
    }),
    entry("pause.ghosts", pause.ghost_car_menu, function() menu.go("ghosts") end),
    only(isNoTestDay, restart("pause.restartattack", pause.restart_time_attack)),
    entry("pause.skiptorace", pause.skip_to_race),
    restart("pause.restartqualifying", pause.restart_qualification),
    entry("pause.savegame", pause.save_game, function() card.save("game", card.raceName()) end),

    only(function() return not isOnline() and isNoTestDay() end, quit("pause.quit")),
    only(isOnline, entry("online.leave", pause.quit)),  -- the player may join again
    menu.with(quit("pause.leavetest"), { shown = racing.isTestDay }),
}

local function connected()
    local ids = {}
    for _, id in ipairs(game.controllers()) do ids[id] = true end
    return ids
end

-- Asks for a missing controller. Without a split screen the race also goes on with another one: at once if it is
-- plugged in now, else when the player chooses so. With several players the dialog names the controller's owner, and
-- asks for one controller at a time. Before it quits it asks again: the other player may still be pressing his
-- throttle, which chooses the row.
local function askForController()
    local player = 1
    local function request()
        player = pause.players_without_controller()[1] or player
        return game.playercount() > 1 and style.tr("pause.controller.player", player) or style.tr("pause.controller")
    end
    local function quitIfMeant() menu.ask(quitQuestion(), function() send(pause.quit) end, askForController) end
    local rows = { menu.action("pause.quit", quitIfMeant) }
    local isSplit = game.playercount() > 1 and game.gamemode() ~= game.mode_hotseat and not racing.isTimeAttack()
    local known = connected()
    local other = not isSplit and next(known)
    if other then
        table.insert(rows, 1, menu.action("pause.continue", function()
            game.controllerport(1, other)
            send(pause.continue)
        end))
    end
    local dialog = menu.dialog(request, rows)
    function dialog.update()
        local now = connected()
        for id in pairs(now) do
            if not isSplit and not known[id] then game.controllerport(1, id) end
        end
        known = now
        local isThere = #pause.players_without_controller() == 0
        if pause.is_paused() and not graph.transition() and isThere then send(pause.continue) end
    end
end

local function drawRace()
    local x, width = style.sideLeft, style.sideWidth
    local track = game.trackinfo(game.track())
    style.circuit(track.name, x, style.top, width, 162)
    style.panel(x, style.top + 168, width, 64)
    style.cardHead(track.country, track.trackname, setup.countryName(track.country), x + 10, style.top + 180,
        width - 14)
end

local wasAsked

menu.screen {
    node = "menu",
    title = "pause.title",
    overRace = true,
    rows = entries,
    back = function() send(pause.continue) end,
    prompts = { "cross", "prompt.select", "triangle", "pause.continue" },
    enter = function() wasAsked = false end,
    update = function()
        if racing.hasLostConnection() then return menu.go("lost") end
        if pause.server_state() == pause.server_controllerlost and not wasAsked then
            wasAsked = true
            askForController()
        end
    end,
    draw = drawRace,
}
