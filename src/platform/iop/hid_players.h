#pragma once

#include "platform/types.h"

// What players do with the keyboard and the mouse on the console's USB sockets. The host's devices are used
// until an input script takes over.
namespace platform::hid {

enum class Player { Host, Script };

void plugKeyboard(Player player, bool plugged);
// A key of the host's keyboard that prints something, by the key map, counts only by what it types.
void changeKey(Player player, u8 usage, bool down);
void type(u16 character);  // on the host's keyboard; Latin-1
void endRepeat();          // of the key that is held
void plugMouse(Player player, bool plugged);
void changeMouseButton(Player player, i32 button, bool down);
void moveMouse(Player player, i32 x, i32 y, i32 wheel);

}  // namespace platform::hid
