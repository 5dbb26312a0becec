-- What the screens of a race weekend and of a test drive share. It needs racing.lua.
weekend = {}

local tr = style.tr

-- By the sessions' numbers. Only the AI cars of some teams take part in the first, the Friday test.
weekend.sessionKeys = {
    [0] = "session.test", "session.practice1", "session.practice2", "session.practice3", "session.practice4",
    "session.qualifying", "session.race",
}

function weekend.isQualifying() return raceweekend.current_session() == raceweekend.session_qualifying end

-- The laps at whose ends the track's own plan with this number of stops has them.
function weekend.usualStops(count)
    local laps = {}
    for stop = 1, count do laps[stop] = raceweekend.strategy_default_stoplap(count, stop) end
    return laps
end

-- The player's plan: the laps at whose ends he stops.
function weekend.stops() return { raceweekend.strategy() } end
function weekend.plan(stops) raceweekend.strategy(#stops, unpack(stops)) end

function weekend.begin(session) raceweekend.event(raceweekend.event_practice_p + session) end

-- For a screen's update: goes where the mode wants the player to be, unless that is this node.
function weekend.follow(node)
    if racing.hasEnded() then return racing.leave() end
    local wanted = pause.is_paused() and "menu" or racing.garageNode() or "idle"
    if wanted ~= node then menu.go(wanted) end
end

local function quit() raceweekend.event(raceweekend.event_quit) end

local quitQuestions = {
    [game.mode_raceweekend] = "weekend.quit.ask",
    [game.mode_raceweekend_season] = "weekend.quit.askseason",
    [game.mode_raceweekend_career] = "weekend.quit.askcareer",
}

weekend.garage = menu.link("weekend.garage", "garage")
weekend.quit = menu.action("weekend.quit", function()
    menu.ask(quitQuestions[game.gamemode()], quit)
end)
weekend.quitTestDrive = menu.action("testdrive.quit", quit)

-- Where the screens show the running game: the pit wall leaves this rectangle open.
weekend.picture = { x = 248, y = style.top, width = 240, height = 200 }

-- A card that says where the weekend is. Returns the y at which a higher card goes on.
function weekend.drawPlace(x, y, width, height)
    local track = game.trackinfo(game.track())
    style.panel(x, y, width, height)
    return style.cardHead(track.country, track.trackname, tr("track.round", game.track(), track.length), x + 10, y + 12,
        width - 16) + 4
end
