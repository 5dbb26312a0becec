#include "frontend/frontend_lua.h"

#include "core/lua_host.h"

namespace corvanta {
namespace {

constexpr int frontendPoolBytes = 524288;
int mainPoolBytes = 102400;

}  // namespace

void setLuaHeapSize(int bytes) { mainPoolBytes = bytes; }

void initLuaHeaps() { LuaHeap::Init(mainPoolBytes, frontendPoolBytes); }

}  // namespace corvanta
