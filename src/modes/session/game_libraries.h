#pragma once

struct lua_State;

namespace corvanta {

// The function tables through which the boot script drives the game.
void openExecLibrary(lua_State* L);      // "j4exec": games, options, the frame loop
void openFrontendLibrary(lua_State* L);  // "j4frontend": the frontend; with it "game" and "net"

}  // namespace corvanta
