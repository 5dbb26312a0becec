#pragma once

#include <lua.hpp>

namespace corvanta {

// Sizes of the Lua pools. The game's pool takes the size that is set before the pools are made.
void setLuaHeapSize(int bytes);
void initLuaHeaps();

// The libraries and classes of the scripts' screens: each opener stands in the set once.
void registerLuaLibrary(lua_CFunction opener);
void openRegisteredLuaLibraries(lua_State* L);

}  // namespace corvanta
