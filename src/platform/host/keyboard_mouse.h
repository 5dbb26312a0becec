#pragma once

union SDL_Event;

// The host's keyboard and mouse, for the window's thread. F12 moves the keyboard from pad 0 to the console's
// USB socket and back; the end of a typed text moves it back, too. F11 captures the pointer, which plugs it
// in as the console's mouse, and frees it.
namespace platform::keyboard_mouse {

void start();
void handle(const SDL_Event& event);
bool keyboardPlaysPad();

}  // namespace platform::keyboard_mouse
