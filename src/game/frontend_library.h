#pragma once

struct lua_State;

namespace corvanta {

// Opens "j4frontend" for the boot script, and with it "game", "net" and "localised".
void openFrontendLibrary(lua_State* L);

}  // namespace corvanta
