#include "frontend/graph/frontend_lua.h"

#include <algorithm>
#include <cstdio>
#include <utility>
#include <vector>

#include "core/lua/lua_heap.h"
#include "core/lua/lua_host.h"
#include "platform/system.h"

namespace corvanta {
namespace {

constexpr int frontendPoolBytes = 524288;
int mainPoolBytes = 1 << 20;

std::vector<lua_CFunction> openers;

lua_State* sharedState = nullptr;
int stateHolders = 0;

bool collectorEnabled = true;
int kilobytesAfterSlice = 0;

int kilobytesInUse() { return lua_gc(sharedState, LUA_GCCOUNT, 0); }

}  // namespace

void setLuaHeapSize(int bytes) { mainPoolBytes = bytes; }

void initLuaHeaps() { LuaHeap::Init(mainPoolBytes, frontendPoolBytes); }

void registerLuaLibrary(lua_CFunction opener) {
    if (std::ranges::find(openers, opener) == openers.end())
        openers.push_back(opener);
}

void unregisterLuaLibrary(lua_CFunction opener) { std::erase(openers, opener); }

void openRegisteredLuaLibraries(lua_State* L) {
    for (const lua_CFunction opener : openers)
        opener(L);
}

int acquireFrontendLuaState() {
    if (!sharedState) {
        sharedState = CreateLuaState(false);
        lua_atpanic(sharedState, frontendLuaPanic);
        openRegisteredLuaLibraries(sharedState);
        kilobytesAfterSlice = kilobytesInUse();
    }
    return ++stateHolders;
}

void releaseFrontendLuaState() {
    if (--stateHolders == 0)
        lua_close(std::exchange(sharedState, nullptr));
}

lua_State* frontendLuaState() { return sharedState; }

// Lua ends a step early when it has finished a cycle.
void stepLuaCollector() {
    if (!collectorEnabled || !sharedState)
        return;
    if (const int allocated = kilobytesInUse() - kilobytesAfterSlice; allocated > 0)
        lua_gc(sharedState, LUA_GCSTEP, allocated);
    kilobytesAfterSlice = kilobytesInUse();
}

void collectLuaGarbage() {
    if (!collectorEnabled || !sharedState)
        return;
    lua_gc(sharedState, LUA_GCCOLLECT, 0);
    kilobytesAfterSlice = kilobytesInUse();
}

void enableLuaCollector(bool enabled) { collectorEnabled = enabled; }

int frontendLuaPanic(lua_State* L) {
    std::printf("\t");
    PrintLuaFailure(L);
    (void)luaL_dostring(L, "print(debug.traceback('', 3):sub(2))");  // from the function that failed
    platform::system::exit(1);
}

}  // namespace corvanta
