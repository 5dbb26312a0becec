#pragma once

#include "core/string_ref.h"

struct lua_State;

namespace corvanta {

// The Lua state of the boot script and the game's flow. It lives to the end of the program.
void CreateGameLuaState();

// False when the script is missing or fails; its message is on the console then.
bool RunGameScript(StringRef path);

}  // namespace corvanta
