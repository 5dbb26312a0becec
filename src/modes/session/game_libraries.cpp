#include "modes/session/game_libraries.h"

#include "core/lua_binding.h"
#include "core/wad.h"
#include "frontend/j4_frontend.h"
#include "frontend/lua_game_config.h"
#include "frontend/lua_network_config.h"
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

// Calls a function of the frontend with the name that is the only argument.
template <auto function>
int withName(lua_State* L) {
    if (lua_gettop(L) == 1)
        (J4Frontend::self()->*function)(luaArgument<StringRef>(L, 1));
    return 0;
}

int activate(lua_State* L) {
    const int count = lua_gettop(L);
    if (count != 1 && count != 2)
        return 0;
    const StringRef node = lua_isstring(L, 2) ? luaArgument<StringRef>(L, 2) : StringRef();
    J4Frontend::self()->activate(luaArgument<StringRef>(L, 1), node);
    return 0;
}

int frame(lua_State* L) {
    return luaPush(L, J4Frontend::self()->frame(lua_gettop(L) == 1 && lua_toboolean(L, 1)));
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
    {"run_threaded", withName<&J4Frontend::runThreaded>},
    {"load", withName<&J4Frontend::load>},
    {"activate", activate},
    {"delete", withName<&J4Frontend::remove>},
    {"frame", frame},
    {"end_frame", end_frame},
    {nullptr, nullptr},
};

}  // namespace

void openExecLibrary(lua_State* L) { openLuaLibrary(L, {.name = "j4exec", .functions = execRows}); }

void openFrontendLibrary(lua_State* L) {
    openLuaLibrary(L, {.name = "j4frontend", .functions = frontendRows});
    LuaGameConfig::registerLua(L);
    LuaNetworkConfig::registerLua(L);
}

}  // namespace corvanta
