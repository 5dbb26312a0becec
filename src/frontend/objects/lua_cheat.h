#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// The screens' object "cheat", for testing races: actions on the car of the player who has paused, and
// switches that stay as they are flipped. Without a game or such a player an action does nothing.
struct LuaCheat {
    static int registerLua(lua_State* L);
    static const LuaClass<LuaCheat> luaClass;
};

}  // namespace corvanta
