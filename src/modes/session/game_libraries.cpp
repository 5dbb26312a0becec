#include "modes/session/game_libraries.h"

#include <lua.hpp>

#include "core/wad.h"
#include "frontend/j4_frontend.h"
#include "frontend/lua_game_config.h"
#include "modes/session/init_task.h"

namespace corvanta {
namespace {

int StartSpecialWad(lua_State* L) {
    const StringRef name = luaL_checkstring(L, -1);
    MountSpecialWad(String(name, ".wad"), name);
    return 0;
}

int load_persistant_data(lua_State*) {
    RunInitTask();
    return 0;
}

int end_frame(lua_State*) {
    J4Frontend::self()->endFrame();
    return 0;
}

constexpr luaL_Reg execRows[] = {
    {"StartSpecialWad", StartSpecialWad},
    {"load_persistant_data", load_persistant_data},
    {nullptr, nullptr},
};

constexpr luaL_Reg frontendRows[] = {
    {"end_frame", end_frame},
    {nullptr, nullptr},
};

}  // namespace

void openExecLibrary(lua_State* L) {
    luaL_register(L, "j4exec", execRows);
    lua_pop(L, 1);
}

void openFrontendLibrary(lua_State* L) {
    luaL_register(L, "j4frontend", frontendRows);
    lua_pop(L, 1);
    LuaGameConfig::registerLua(L);
}

}  // namespace corvanta
