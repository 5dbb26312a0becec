#include "frontend/graph/frontend_lua.h"

#include <algorithm>
#include <vector>

#include "core/lua/lua_heap.h"

namespace corvanta {
namespace {

constexpr int frontendPoolBytes = 524288;
int mainPoolBytes = 102400;

std::vector<lua_CFunction> openers;

}  // namespace

void setLuaHeapSize(int bytes) { mainPoolBytes = bytes; }

void initLuaHeaps() { LuaHeap::Init(mainPoolBytes, frontendPoolBytes); }

void registerLuaLibrary(lua_CFunction opener) {
    if (std::ranges::find(openers, opener) == openers.end())
        openers.push_back(opener);
}

void openRegisteredLuaLibraries(lua_State* L) {
    for (const lua_CFunction opener : openers)
        opener(L);
}

}  // namespace corvanta
