#include "game/exec_library.h"

#include "core/lua/lua_binding.h"
#include "core/streams/wad.h"
#include "game/init_task.h"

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

constexpr luaL_Reg execRows[] = {
    {"StartSpecialWad", StartSpecialWad},
    {"load_persistant_data", load_persistant_data},
    {nullptr, nullptr},
};

}  // namespace

void openExecLibrary(lua_State* L) { openLuaLibrary(L, {.name = "j4exec", .functions = execRows}); }

}  // namespace corvanta
