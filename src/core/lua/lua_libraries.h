#pragma once

#include <lua.hpp>

namespace corvanta {

// Lua's own libraries but io and package. They reach the game in place of the host: its files, its time,
// its trigonometry and random numbers.
void OpenLuaLibraries(lua_State* L);

}  // namespace corvanta
