#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

struct NetworkConfig {
    String sessionName;
    String clientName;
};

// The scripts' object "net": how the player wants to join or open a network game.
class LuaNetworkConfig : public NetworkConfig {
public:
    // Opens "net" in a state. The first time makes the object, which then stays.
    static int registerLua(lua_State* L);
    static LuaNetworkConfig* instance();  // null before that

    i32 initMode = 0;  // creator or joiner, of the scripts' constants
    i32 minPlayers = 0;
    i32 maxPlayers = 0;
    i32 taSessionMode = 0;  // unlimited, turnlimited or timelimited
    f32 taTimeLimit = 0;    // s
    i32 taTurnLimit = 0;
    bool quit = false;

    static const LuaClass<LuaNetworkConfig> luaClass;
};

}  // namespace corvanta
