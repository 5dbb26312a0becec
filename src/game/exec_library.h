#pragma once

struct lua_State;

namespace corvanta {

void openExecLibrary(lua_State* L);  // "j4exec", for the boot script: games, options, the frame loop

}  // namespace corvanta
