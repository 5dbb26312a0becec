#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// A method that gets a value with one function, and sets it with another.
template <auto get, auto set>
int luaAccessors(const LuaCall& call, auto& object) {
    return call.count == 0 ? luaMethod<get>(call, object) : luaMethod<set>(call, object);
}

}  // namespace corvanta
