#pragma once

#include "career/career.h"
#include "core/lua/lua_binding.h"

namespace corvanta {

// The career as the scripts' object "career".
class CareerModeGame : public Career {
public:
    static CareerModeGame* get() { return instance; }  // null until a Lua state has opened it

    // Also opens the career's other objects and classes: its methods return them, and its rules need them
    // all.
    static int open(lua_State* L);
    static const LuaClass<CareerModeGame> luaClass;

private:
    static inline CareerModeGame* instance = nullptr;
};

}  // namespace corvanta
