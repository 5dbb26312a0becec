#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

class LuaGameConfig;

// The methods of the scripts' object "game" that give information beyond its settings.
int controllers(const LuaCall& call, LuaGameConfig&);
int controllerport(const LuaCall& call, LuaGameConfig& game);
int pausepad(const LuaCall& call, LuaGameConfig&);
int keys(const LuaCall& call, LuaGameConfig&);
int driverinfo(const LuaCall& call, LuaGameConfig&);
int teaminfo(const LuaCall& call, LuaGameConfig&);
int trackinfo(const LuaCall& call, LuaGameConfig&);
int season_position(const LuaCall& call, LuaGameConfig& game);
bool haveBufferedGame();
bool net_available();

}  // namespace corvanta
