#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// The scripts' object "raceweekend": the state of a weekend or a test drive, and the commands to it.
struct LuaRaceWeekend {
    static int registerLua(lua_State* L);

    static const LuaClass<LuaRaceWeekend> luaClass;
};

}  // namespace corvanta
