-- include: card setup
-- Saved games and replays. Once this graph has ended, the main menu starts the one that was loaded.

local function entry(what)
    return menu.action("card.kind." .. what, function() card.load(what, graph.finish) end)
end

local function startSeason()
    game.career_mode(false)
    graph.finish()
end

-- Whether a race belongs to a season is known only after it is loaded.
local function startRace()
    if game.reloadgamemode() ~= game.mode_raceweekend_season then return graph.finish() end
    card.replaceStandings(startSeason, game.clearBufferedGame)
end

menu.screen {
    node = "saves",
    title = "profile.saves",
    back = "profile",
    rows = {
        menu.action("card.kind.game", function() card.load("game", startRace) end),
        entry("weekend"),
        menu.action("card.kind.season", function()
            card.replaceStandings(function() card.load("season", startSeason) end)
        end),
        entry("replay"),
    },
    draw = setup.drawDriver,
}
