#pragma once

#include <string>

// The sample disc's menus in a game of sample_game.h, run as the boot script runs them.
namespace corvanta::sample_game {

// Loads the cars, too. Afterwards the node takes input.
void OpenMenus(const std::string& node, const std::string& graph = "main");
void CloseMenus();

bool MenuFrames(int count);  // of the frontend alone; false when no graph runs any more

// Taps buttons of the first pad, given between blanks, and leaves each the time for a change of screen. If
// there is a game, it goes on meanwhile.
void Press(const std::string& buttons);
void PressSlowly(const std::string& buttons);  // gives the card its time after each button

bool MakeProfile(const char* name);  // false when it can't be saved; else it counts as loaded

}  // namespace corvanta::sample_game
