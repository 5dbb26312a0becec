#pragma once

#include <lua.hpp>

#include "core/text/string.h"

namespace corvanta {

// Arguments and other values from scripts. A value of the wrong type raises a Lua error that names the
// script's line.
template <class T>
T luaArgument(lua_State* L, int index) = delete;
template <>
bool luaArgument(lua_State* L, int index);  // of any type: nil and false are false
template <>
f32 luaArgument(lua_State* L, int index);  // finite; NaN is 0
template <>
i64 luaArgument(lua_State* L, int index);  // rounded towards zero
template <>
i32 luaArgument(lua_State* L, int index);  // -2147483648 to 4294967295, kept as 32 bits
template <>
u8 luaArgument(lua_State* L, int index);  // 0 to 255
template <>
StringRef luaArgument(lua_State* L, int index);  // stays valid while the script holds the text
template <>
String luaArgument(lua_State* L, int index);

// These push one value and answer 1, the number of results.
int luaPush(lua_State* L, bool value);
int luaPush(lua_State* L, i32 value);  // as unsigned: -1 becomes 4294967295
int luaPush(lua_State* L, f32 value);
int luaPush(lua_State* L, StringRef value);
int luaPush(lua_State* L, const char* value);
inline int luaPushNil(lua_State* L) {
    lua_pushnil(L);
    return 1;
}

// Adds a field to the table on top of the stack.
void luaSetField(lua_State* L, const char* key, const auto& value) {
    luaPush(L, value);
    lua_setfield(L, -2, key);
}

}  // namespace corvanta
