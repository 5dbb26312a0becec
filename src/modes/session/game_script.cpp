#include "modes/session/game_script.h"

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
    if (!ran)
        PrintLuaFailure(gameState);
    lua_settop(gameState, top);
    return ran;
}

}  // namespace corvanta
