-- include: card setup
-- Saved games and replays. The main menu starts the one that is loaded, once this graph has ended.

local function entry(what)
    return menu.action("card.kind." .. what, function() card.load(what, graph.finish) end)
end

menu.screen {
    node = "saves",
    title = "profile.saves",
    back = "profile",
    rows = { entry("game"), entry("weekend"), entry("season"), entry("replay") },
    draw = setup.drawDriver,
}
