#pragma once

#include <lua.hpp>

#include "core/string_ref.h"

namespace corvanta {

// The two pools that small blocks of Lua states come from. Main thread only.
class LuaHeap {
public:
    static void Init(int gamePoolSize, int frontendPoolSize);  // makes each pool once
    static void Resize(int size);                      // a new frontend pool; living states keep the old one
    static void SetPoolMode(bool gamePool, int mode);  // 0 size-binned, 1 first fit

    // For objects that scripts see. From the frontend pool unless they are too large or aligned to more
    // than 8.
    static void* Alloc(int size, int alignment);  // null when nothing fits
    static void Free(void* block, int size);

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
void PrintLuaFailure(lua_State* L);  // the message on top of the stack

}  // namespace corvanta
