#pragma once

#include "career/inbox/inbox.h"
#include "core/lua/lua_binding.h"

namespace corvanta {

// The inbox as the scripts' object "communications".
class Communications : public Inbox {
public:
    static Communications& instance();
    static int registerLua(lua_State* L) { return LuaBinding<Communications>::open(L, instance()); }
    static const LuaClass<Communications> luaClass;
};

}  // namespace corvanta
