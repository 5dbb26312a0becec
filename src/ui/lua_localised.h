#pragma once

#include "ui/fe_localised.h"

struct lua_State;

namespace corvanta {

template <class Class>
struct LuaClass;

// The scripts' object "localised".
class LuaLocalised : public FELocalised {
public:
    static LuaLocalised* get();
    static int registerLua(lua_State* L);

    static const LuaClass<LuaLocalised> luaClass;
};

}  // namespace corvanta
