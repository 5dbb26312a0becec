#pragma once

#include "core/lua/lua_binding.h"
#include "online/network_config.h"

namespace corvanta {

// The scripts' object "net": how the player wants to join or open a network game.
class LuaNetworkConfig : public NetworkConfig {
public:
    // Opens "net" in a state. The first time makes the object, which then stays.
    static int registerLua(lua_State* L);
    static LuaNetworkConfig* instance();  // null before that

    static const LuaClass<LuaNetworkConfig> luaClass;
};

}  // namespace corvanta
