-- Loads the disc's languages and activates the player's, or else English.
localised.source(0, "Frontend/Text/english.txt")
localised.source(2, "Frontend/Text/french.txt")
localised.active(0)
localised.active(game.language())
