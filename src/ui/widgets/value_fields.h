#pragma once

#include "core/lua/lua_binding.h"

// Functions that the scripts' small classes of numbers share. Each class is described by its fields, in their
// order.

namespace corvanta {

// Each argument gives the next field. With too many arguments all fields keep their defaults.
template <class Value, auto... fields>
Value valueFromArguments(const LuaCall& call) {
    Value value;
    int number = 0;
    if (call.count <= int(sizeof...(fields)))
        ((++number <= call.count ? void(value.*fields = call.argument<f32>(number)) : void()), ...);
    return value;
}

template <class Value, auto operation, auto... fields>
int combineFields(lua_State* L) {
    const Value &a = LuaBinding<Value>::argument(L, 1), &b = LuaBinding<Value>::argument(L, 2);
    Value result;
    ((result.*fields = operation(a.*fields, b.*fields)), ...);
    return LuaBinding<Value>::push(L, result);
}

template <class Value, auto... fields>
int equalFields(lua_State* L) {
    const Value &a = LuaBinding<Value>::argument(L, 1), &b = LuaBinding<Value>::argument(L, 2);
    return luaPush(L, ((a.*fields == b.*fields) && ...));
}

// Returns a copy of the value, or sets it to the call's only argument.
template <class Value>
int getOrSetValue(const LuaCall& call, Value& value) {
    if (call.count == 0)
        return LuaBinding<Value>::push(call.L, value);
    if (call.count == 1)
        value = LuaBinding<Value>::argument(call.L, call.before + 1);
    return 0;
}

// A method that returns a value, or sets it to its argument: {"position", luaValueSetting<&Pen::position>}
template <auto... path>
int luaValueSetting(const LuaCall& call, auto& object) {
    return getOrSetValue(call, luaFollow(object, path...));
}

// Like luaSetting, for a whole number that keeps its sign.
template <auto... path>
int luaIntegerSetting(const LuaCall& call, auto& object) {
    auto& value = luaFollow(object, path...);
    if (call.count == 1)
        value = call.argument<i32>(1);
    return call.count == 0 ? luaPush(call.L, f32(i32(value))) : 0;
}

}  // namespace corvanta
