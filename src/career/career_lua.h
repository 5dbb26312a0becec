#pragma once

#include <optional>

#include "career/career_date.h"
#include "career/career_name.h"
#include "core/lua/lua_binding.h"

// What the career's Lua objects share.
namespace corvanta {

// A whole number that keeps its sign and all its digits.
struct Signed {
    i64 value;
};
inline int luaPush(lua_State* L, Signed number) {
    lua_pushnumber(L, lua_Number(number.value));
    return 1;
}
template <auto... path>
int luaGetSigned(lua_State* L, auto& object) {
    return luaPush(L, Signed{luaFollow(object, path...)});
}

// A truth value that a stored record keeps in a word.
template <auto... path>
int luaGetTruth(lua_State* L, auto& object) {
    return luaPush(L, luaFollow(object, path...) != 0);
}

inline int luaPush(lua_State* L, CareerDate date) { return luaPush(L, Signed{date.Packed()}); }
template <>
inline CareerDate luaArgument(lua_State* L, int index) {
    return CareerDate(u32(luaArgument<i32>(L, index)));
}
template <>
inline CareerName luaArgument(lua_State* L, int index) {
    return luaArgument<StringRef>(L, index);
}

// An empty optional gives no result.
template <class T>
int luaPush(lua_State* L, const std::optional<T>& value) {
    return value ? luaPush(L, *value) : 0;
}

// Pushes a copy, which is an object of the script.
template <class Class>
requires requires { Class::luaClass; }
int luaPush(lua_State* L, const Class& value) { return LuaBinding<Class>::push(L, value); }

// Adds an entry to the table on top of the stack.
void luaSetEntry(lua_State* L, const auto& key, const auto& value) {
    luaPush(L, key);
    luaPush(L, value);
    lua_rawset(L, -3);
}

// Pushes a table of the values, with keys that count from firstKey.
int luaPushList(lua_State* L, i32 firstKey, const auto&... values) {
    lua_newtable(L);
    (luaSetEntry(L, firstKey++, values), ...);
    return 1;
}

// A method with a number as its argument, which scripts may leave out.
template <auto function, auto whenOmitted>
int luaMethodOr(const LuaCall& call, auto& object) {
    if (call.count == 0)
        luaPush(call.L, Signed{whenOmitted()});
    return luaMethod<function>(LuaCall{call.L, call.before}, object);
}

// A method without arguments that returns what a property's getter would.
template <class Class, int (*get)(lua_State*, Class&)>
int luaAnswer(const LuaCall& call, Class& object) {
    return call.count == 0 ? get(call.L, object) : 0;
}

}  // namespace corvanta
