#pragma once

struct lua_State;

namespace corvanta {

class FEScript;

// The screens' library "graph".
int openGraphLibrary(lua_State* L);
int supercontroller(lua_State* L);  // the boot script has this function too

void forgetResultCallbacks(const FEScript& script);  // for the graphs that it has pushed

}  // namespace corvanta
