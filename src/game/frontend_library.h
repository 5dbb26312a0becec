#pragma once

struct lua_State;

namespace corvanta {

void openFrontendLibrary(
    lua_State* L);  // "j4frontend", for the boot script; with it "game", "net" and "localised"

}  // namespace corvanta
