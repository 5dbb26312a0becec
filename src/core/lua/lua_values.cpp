#include "core/lua/lua_values.h"

#include <algorithm>

#include "platform/numbers.h"

namespace corvanta {

template <>
bool luaArgument(lua_State* L, int index) {
    return lua_toboolean(L, index);
}

template <>
f32 luaArgument(lua_State* L, int index) {
    return platform::saturate(f32(luaL_checknumber(L, index)));
}

template <>
i64 luaArgument(lua_State* L, int index) {
    return platform::truncToInt(luaL_checknumber(L, index));
}

template <>
i32 luaArgument(lua_State* L, int index) {
    return i32(std::clamp<i64>(luaArgument<i64>(L, index), INT32_MIN, UINT32_MAX));
}

template <>
u8 luaArgument(lua_State* L, int index) {
    return u8(std::clamp<i64>(luaArgument<i64>(L, index), 0, UINT8_MAX));
}

template <>
StringRef luaArgument(lua_State* L, int index) {
    size_t length;
    const char* const text = luaL_checklstring(L, index, &length);
    return {text, int(length)};
}

template <>
String luaArgument(lua_State* L, int index) {
    return luaArgument<StringRef>(L, index);
}

int luaPush(lua_State* L, bool value) {
    lua_pushboolean(L, value);
    return 1;
}

int luaPush(lua_State* L, i32 value) {
    lua_pushnumber(L, u32(value));
    return 1;
}

int luaPush(lua_State* L, f32 value) {
    lua_pushnumber(L, value);
    return 1;
}

int luaPush(lua_State* L, StringRef value) {
    lua_pushlstring(L, value.text, value.length);
    return 1;
}

int luaPush(lua_State* L, const char* value) { return luaPush(L, StringRef(value)); }

}  // namespace corvanta
