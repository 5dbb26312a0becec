#include "frontend/lua_game_config.h"

#include <lua.hpp>

#include "devices/input_device.h"

namespace corvanta {
namespace {

int controllercount(lua_State* L) {
    lua_pushnumber(L, InputDevice::Count());
    return 1;
}

int controllers(lua_State* L) {
    lua_newtable(L);
    int number = 0;
    for (InputDevice* device = InputDevice::First(); device; device = InputDevice::Next(device)) {
        lua_pushlstring(L, device->id.text, device->id.length);
        lua_rawseti(L, -2, ++number);
    }
    return 1;
}

constexpr luaL_Reg methods[] = {
    {"controllercount", controllercount},
    {"controllers", controllers},
    {nullptr, nullptr},
};

}  // namespace

int LuaGameConfig::registerLua(lua_State* L) {
    luaL_register(L, "game", methods);
    lua_pop(L, 1);
    return 0;
}

}  // namespace corvanta
