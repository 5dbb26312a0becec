#pragma once

#include "core/lua/lua_binding.h"
#include "core/maths/vector.h"

namespace corvanta {

// A place or a direction in space, or three angles, as scripts hold them.
struct FEVertex {
    f32 x = 0, y = 0, z = 0, w = 1;

    static FEVertex of(v4f v) { return {v.x, v.y, v.z, v.w}; }
    v4f vector() const { return {x, y, z, w}; }

    static const LuaClass<FEVertex> luaClass;
};

}  // namespace corvanta
