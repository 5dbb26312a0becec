#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// The sounds of the menus: the screens' object "sfx".
struct FESounds {
    static int registerLua(lua_State* L);
    static const LuaClass<FESounds> luaClass;
};

}  // namespace corvanta
