#pragma once

#include <lua.hpp>

#include "core/text/string_ref.h"

namespace corvanta {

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
