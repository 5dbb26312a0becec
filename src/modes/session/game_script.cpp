#include "modes/session/game_script.h"

#include <cstdio>

#include "core/lua_host.h"
#include "modes/session/game_libraries.h"

namespace corvanta {
namespace {

lua_State* gameState = nullptr;

}  // namespace

void CreateGameLuaState() {
    gameState = CreateLuaState(true);
    openExecLibrary(gameState);
    openFrontendLibrary(gameState);
}

bool RunGameScript(StringRef path) {
    const int top = lua_gettop(gameState);
    const bool ran = RunLuaFile(gameState, path);
    if (!ran) {
        const char* const message = lua_tostring(gameState, -1);
        std::printf("%s\n", message ? message : "the script failed without a message");
    }
    lua_settop(gameState, top);
    return ran;
}

}  // namespace corvanta
