#pragma once

#include "core/lua/lua_binding.h"
#include "database/game_config.h"

namespace corvanta {

// The scripts' object "game": the game's configuration, and what only scripts ask about it.
class LuaGameConfig : public GameConfig {
public:
    // Opens "game" and what it needs in a state. The first time makes the object, which then stays.
    static int registerLua(lua_State* L);
    static LuaGameConfig* instance();  // null before that

    i32 currentPlayer = 0;  // the player whose settings scripts see
    bool careerMode = false;
    bool needsLanguageSelect = true;
    bool seasonQuit = false;
    bool arcadeSeasonFinished = false;
    i32 unlockClassicCar = 0;

    static const LuaClass<LuaGameConfig> luaClass;
};

}  // namespace corvanta
