#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// The screens' object "community": the server, its sessions and their members. No method waits, and without
// the online module they do nothing and return nil.
class LuaCommunity {
public:
    static int open(lua_State* L);
    static void close();  // ends the connection

    static const LuaClass<LuaCommunity> luaClass;
};

}  // namespace corvanta
