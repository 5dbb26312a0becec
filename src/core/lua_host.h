#pragma once

#include <lua.hpp>

#include "core/string_ref.h"

namespace corvanta {

// The two pools that small blocks of Lua states come from. Main thread only.
class LuaHeap {
public:
    static void Init(int gamePoolSize, int frontendPoolSize, int alignment);  // makes each pool once
    static void Resize(int size, int alignment);       // a new frontend pool; living states keep the old one
    static void SetPoolMode(bool gamePool, int mode);  // 0 size-binned, 1 first fit

    // For objects of the frontend's bindings.
    static void* Alloc(int size, int alignment);
    static void Free(void* block, int size, int alignment);

    static lua_State* NewState(bool gamePool);  // without libraries
};

lua_State* CreateLuaState(bool gamePool);

// A coroutine that reads all globals and writes its own; kept until it is released.
lua_State* NewLuaThread(lua_State* L);
void ReleaseLuaThread(lua_State* thread);

// Source or compiled. They leave the chunk or its results on the stack; false: a message that names the
// file, because it is missing, holds a mistake or failed while it ran.
bool LoadLuaFile(lua_State* L, StringRef path);
bool RunLuaFile(lua_State* L, StringRef path);

}  // namespace corvanta
