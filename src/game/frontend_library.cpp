#include "game/frontend_library.h"

#include "career/career_mode_game.h"
#include "core/lua/lua_binding.h"
#include "frontend/graph/graph_library.h"
#include "game/j4_frontend.h"
#include "game/lua_game_config.h"
#include "game/online/lua_network_config.h"
#include "game/online/online_module.h"
#include "saves/lua_user_profile.h"
#include "saves/save_manager.h"
#include "ui/lua_localised.h"

namespace corvanta {
namespace {

// Calls a function of the frontend with the only argument, which is a name.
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

int unload_cars(lua_State*) {
    J4Frontend::self()->unloadCars();
    return 0;
}

int load_online(lua_State*) {
    LoadOnlineModule();
    return 0;
}

int unload_online(lua_State*) {
    UnloadOnlineModule();
    return 0;
}

constexpr luaL_Reg frontendRows[] = {
    {"run_threaded", withName<&J4Frontend::runThreaded>},
    {"load", withName<&J4Frontend::load>},
    {"activate", activate},
    {"delete", withName<&J4Frontend::remove>},
    {"frame", frame},
    {"end_frame", end_frame},
    {"load_car", withName<&J4Frontend::loadCar>},
    {"unload_cars", unload_cars},
    {"supercontroller", supercontroller},
    {"load_online", load_online},
    {"unload_online", unload_online},
    {nullptr, nullptr},
};

}  // namespace

void openFrontendLibrary(lua_State* L) {
    openLuaLibrary(L, {.name = "j4frontend", .functions = frontendRows});
    LuaGameConfig::registerLua(L);
    CareerModeGame::open(L);
    LuaNetworkConfig::registerLua(L);
    LuaLocalised::registerLua(L);
    SaveManager::bindLua(L);
    LuaUserProfile::registerLua(L);
}

}  // namespace corvanta
