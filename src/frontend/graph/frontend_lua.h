#pragma once

#include <lua.hpp>

// The one Lua state in which the scripts of all screens run. The boot script has another. Main thread only.

namespace corvanta {

// Sizes of the Lua pools. The game's pool takes the size that is set before the pools are made.
void setLuaHeapSize(int bytes);
void initLuaHeaps();

// A set of functions that open the libraries and classes of the screens. A change doesn't affect a state that
// exists already.
void registerLuaLibrary(lua_CFunction opener);
void unregisterLuaLibrary(lua_CFunction opener);
void openRegisteredLuaLibraries(lua_State* L);

// The first holder has the state created, and the last one closes it.
int acquireFrontendLuaState();  // the number of holders
void releaseFrontendLuaState();
lua_State* frontendLuaState();  // null without holders

// Both do nothing while the collector isn't enabled; Lua's own collection goes on.
void stepLuaCollector();  // in proportion to what was allocated since the last time
void collectLuaGarbage();
void enableLuaCollector(bool enabled);

// Prints the error on top of the stack with a traceback, and ends the program.
int frontendLuaPanic(lua_State* L);

}  // namespace corvanta
