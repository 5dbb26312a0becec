-- include: card setup
-- A season over all circuits: the championship of race weekends, or the arcade's, which goes on while the player
-- finishes among the first eight. Its state is kept in the data store, where no other game reaches it.
local tr = style.tr
local scoringPlaces = 8

local function stored(name) return menu.stored("season " .. name)() end
local function store(name, value) menu.stored("season " .. name)(value or false) end

local kind = menu.stored("season kind", game.mode_raceweekend_season)

local function isChampionship() return kind() == game.mode_raceweekend_season end

-- The data store can't hold booleans.
local function fuelUse(value)
    if value then setup.wear(value == 1) end
    return setup.wear() and 1 or 0
end

-- The difficulty comes first: each level has its own distance and use of fuel.
local settings = {
    { "driver", game.playerdriver }, { "team", game.playerteam }, { "difficulty", game.difficulty },
    { "distance", setup.percent }, { "fuel", fuelUse }, { "weather", game.climate }, { "gearbox", game.gearbox },
}

local function keepSettings()
    for _, setting in ipairs(settings) do store(setting[1], setting[2]()) end
end

-- What isn't known of a loaded season stays as it is chosen now.
local function takeSettings()
    for _, setting in ipairs(settings) do
        local value = stored(setting[1])
        if value then setting[2](value) end
    end
end

local function race()
    takeSettings()
    keepSettings()
    game.track(stored("round"))
    store("racing", 1)
    setup.start(kind())
end

-- A season and a career share the championship's tables.
local function beginSeason()
    if game.career_mode() and isChampionship() then
        return menu.ask("career.ends", function()
            game.career_mode(false)
            beginSeason()
        end)
    end
    keepSettings()
    store("round", 1)
    race()
end

local function forgetSeason()
    for _, name in ipairs { "round", "place", "over", "unsaved" } do store(name, nil) end
    menu.refresh()
end

-- Takes over a loaded season, which has set the game's circuit and choices. The player's places in its earlier rounds
-- aren't known, nor is an arcade season's difficulty: he chooses it again.
local function adoptSeason(loadedKind)
    kind(loadedKind)
    keepSettings()
    if not isChampionship() then
        for _, name in ipairs { "difficulty", "distance", "fuel" } do store(name, nil) end
    end
    for round = 1, game.trackinfo() do store("finish " .. round, nil) end
    store("round", game.track())
    store("over", nil)
    store("unsaved", nil)
    game.gamemode(loadedKind)
    store("place", game.season_position())
end

local function loadArcadeSeason()
    card.load("arcade", function()
        adoptSeason(game.mode_arcade_1p_season)
        menu.refresh()
    end)
end

local function loadChampionship()
    card.replaceStandings(function()
        card.load("season", function()
            game.career_mode(false)
            card.start()
        end)
    end)
end

local function hasSaved(what) return next(card.saved(what)) ~= nil end

-- Loads a season of the chosen kind, or of the other kind if the profile has only that.
local function loadSeason()
    local wanted, other = "season", "arcade"
    if not isChampionship() then wanted, other = other, wanted end
    if hasSaved(other) and not hasSaved(wanted) then wanted = other end
    if wanted == "season" then loadChampionship() else loadArcadeSeason() end
end

-- Saves the season as it stood at the end of its last race.
local function saveArcadeSeason(after)
    takeSettings()
    game.track(stored("round") - 1)
    card.save("arcade", tr("season.saved", stored("round"), game.driverinfo(stored("driver")).surname), after,
        function() store("unsaved", nil) end)
end

local function canBeSaved() return not isChampionship() and not stored("over") and (stored("round") or 1) > 1 end

local function leave()
    local function go() menu.go("main", true) end
    if not (stored("unsaved") and canBeSaved() and memCardMgr.isProfileLoaded()) then return go() end
    menu.offer("card.ask.save", function() saveArcadeSeason(go) end, go)
end

-- Called when a round has been driven, while the game still has its final standings.
local function closeRound()
    store("racing", nil)
    game.gamemode(kind())
    local round, finish = stored("round"), menu.stored("last place")()
    store("finish " .. round, finish)
    if round == game.trackinfo() or not isChampionship() and (finish or math.huge) > scoringPlaces then
        store("over", 1)
    else
        store("round", round + 1)
    end
    store("unsaved", not stored("over") and 1)
    game.track(round)
    -- After one race its places are the standings, even for drivers who haven't scored.
    store("place", round == 1 and finish or game.season_position())
end

local function report()
    local place = stored("place") and ", place " .. stored("place") or ""
    print((stored("over") and "season over" or "season round " .. (stored("round") or 1)) .. place)
end

local function inChampionship(row) return menu.with(menu.with({}, row), { shown = isChampionship }) end

local kindRow = menu.choice("season.kind", function(value)
    if not value then return kind() end
    kind(value)
    menu.refresh(true)
end, { game.mode_raceweekend_season, "season.championship", game.mode_arcade_1p_season, "main.arcade" })

-- The row, with another line of help in the arcade.
local function explained(row, arcadeHelp) return menu.with(row, { help = not isChampionship() and arcadeHelp }) end

local function rows()
    if stored("over") then
        return { explained(menu.action("season.new", forgetSeason),
            stored("round") < game.trackinfo() and "season.missed") }
    end
    if stored("round") then
        return {
            explained(menu.action("season.next", race), "season.next.arcade"),
            menu.with(menu.with({}, setup.difficulty), { shown = function() return not stored("difficulty") end }),
            menu.with(menu.action("season.save", saveArcadeSeason), { shown = canBeSaved }),
            menu.action("season.abandon", function() menu.ask("season.abandon.ask", forgetSeason) end),
        }
    end
    local list = {
        explained(menu.action("season.begin", beginSeason), "season.begin.arcade"), kindRow, setup.team, setup.driver,
        inChampionship(setup.weekendWeather), setup.difficulty, inChampionship(setup.distance),
        inChampionship(setup.fuel), inChampionship(setup.gearbox),
    }
    table.insert(list, (hasSaved("season") or hasSaved("arcade")) and 1 or #list + 1,
        menu.action("season.load", loadSeason))
    return list
end

local function drawCalendar()
    local x, y, width, height = style.sideLeft, style.top, style.sideWidth, 18
    local round, isOver = stored("round") or 1, stored("over")
    style.panel(x, y, width, style.bottom - y - 2)
    y = y + 6
    for number = 1, game.trackinfo() do
        local track, isNext = game.trackinfo(number), number == round and not isOver
        local isDriven = number < round or number == round and isOver
        local shade = isNext and style.night or isDriven and style.grey or style.white
        if isNext then style.cursor(x + 6, y, width - 12, height) end
        style.text(tostring(number), x + 26, y + 2, style.small, shade, "right")
        style.flag(track.country, x + 32, y + 3)
        style.text(track.trackname, x + 54, y + 2, style.small, shade, "left", width - 90)
        if isDriven then
            local finish = stored("finish " .. number)
            style.text(finish and tr("season.finish", finish) or "-", x + width - 12, y + 2, style.small,
                finish and finish <= scoringPlaces and style.green or shade, "right")
        end
        y = y + height
    end
end

local function drawStanding()
    local x, y, width = style.left, 184, style.listWidth
    local driver = stored("driver")
    style.panel(x, y, width, 128)
    style.cardHead(world.drivers[driver].country, game.driverinfo(driver).initname, world.teams[stored("team")].name,
        x + 10, y + 12, width - 16)
    style.rule(x + 10, y + 62, width - 20)
    style.text(tr(stored("over") and "season.final" or "season.place"), x + 12, y + 74, style.plain, style.white,
        "left", 164)
    style.text(tr(isChampionship() and "season.championship" or "main.arcade"), x + 12, y + 96, style.small, style.grey)
    style.text(tr("season.finish", stored("place")), x + width - 14, y + 80, style.heading, style.amber, "right")
end

menu.screen {
    node = "season",
    title = "main.season",
    back = leave,
    studio = "none",
    rows = rows,
    enter = function()
        local wasLoaded = stored("loaded") and not menu.awaitsLoadedGame()
        if wasLoaded then adoptSeason(game.mode_raceweekend_season) end
        if wasLoaded or stored("racing") then closeRound() end
        store("loaded", nil)
    end,
    focus = report,
    draw = function()
        drawCalendar()
        if stored("place") then drawStanding() end
        if not stored("over") then setup.drawTrack(stored("round") or 1) end
    end,
}
