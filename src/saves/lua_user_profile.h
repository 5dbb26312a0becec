#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// The scripts' object "user_profile": the player's settings for network games.
struct LuaUserProfile {
    static int registerLua(lua_State* L);  // after "game"

    static const LuaClass<LuaUserProfile> luaClass;
};

}  // namespace corvanta
