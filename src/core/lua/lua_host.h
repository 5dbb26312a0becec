#pragma once

#include <lua.hpp>

#include "core/text/string_ref.h"

namespace corvanta {

lua_State* CreateLuaState(bool gamePool);

// A coroutine that reads all globals and writes its own; kept until it is released.
lua_State* NewLuaThread(lua_State* L);
void ReleaseLuaThread(lua_State* thread);

// The file may be source or compiled. True leaves the chunk or its results on the stack. False leaves a
// message that names the file: it is missing, has an error or failed while it ran.
bool LoadLuaFile(lua_State* L, StringRef path);
bool RunLuaFile(lua_State* L, StringRef path);
void PrintLuaFailure(lua_State* L);  // the message on top of the stack

}  // namespace corvanta
