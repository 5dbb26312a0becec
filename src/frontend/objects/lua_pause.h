#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// The screens' object "pause": the running game's state, its menu's entries and its results. Without a game,
// or in one of another kind, a method returns nil, false or an empty table.
struct LuaPause {
    static int registerLua(lua_State* L);
    static const LuaClass<LuaPause> luaClass;
};

}  // namespace corvanta
