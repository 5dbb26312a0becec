#pragma once

#include <string>

// The sample disc's menus in a game of sample_game.h, run as the boot script runs them.
namespace corvanta::sample_game {

// With the cars; the node takes input.
void OpenMenus(const std::string& node, const std::string& graph = "main");
void CloseMenus();

bool MenuFrames(int count);  // of the frontend alone; false when no graph runs any more

// Buttons of the first pad between blanks, each with time for a change of screen. With a game the race goes
// on.
void Press(const std::string& buttons);

}  // namespace corvanta::sample_game
