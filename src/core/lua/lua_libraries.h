#pragma once

#include <lua.hpp>

namespace corvanta {

// Lua's own libraries except io and package. They use the game's files, time, trigonometry and random numbers
// instead of the host's.
void OpenLuaLibraries(lua_State* L);

}  // namespace corvanta
