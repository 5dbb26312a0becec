#pragma once

#include "core/lua/lua_binding.h"
#include "hud/lap_timing_table.h"

namespace corvanta {

// The scripts' class "sessionmonitor".
struct LuaSessionMonitor : LapTimingTable {
    static const LuaClass<LuaSessionMonitor> luaClass;
};

}  // namespace corvanta
