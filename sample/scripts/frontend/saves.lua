-- include: card setup
-- Saved games and replays. The main menu starts the one that is loaded, once this graph has ended.

local function entry(what)
    return menu.action("card.kind." .. what, function() card.load(what, graph.finish) end)
end

-- A season and a career share the championship's tables.
local function loadSeason()
    local function load()
        card.load("season", function()
            game.career_mode(false)
            graph.finish()
        end)
    end
    if game.career_mode() then return menu.ask("career.ends", load) end
    if menu.stored("season round")() and not menu.stored("season over")() then
        return menu.ask("career.endsseason", load)
    end
    load()
end

menu.screen {
    node = "saves",
    title = "profile.saves",
    back = "profile",
    rows = { entry("game"), entry("weekend"), menu.action("card.kind.season", loadSeason), entry("replay") },
    draw = setup.drawDriver,
}
