#pragma once

struct lua_State;

namespace corvanta {

// Opens the scripts' object "game". Its functions are called with a dot.
class LuaGameConfig {
public:
    static int registerLua(lua_State* L);
};

}  // namespace corvanta
