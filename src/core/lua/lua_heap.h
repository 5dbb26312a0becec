#pragma once

#include <lua.hpp>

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

}  // namespace corvanta
