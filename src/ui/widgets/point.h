#pragma once

#include "core/lua/lua_binding.h"

namespace corvanta {

// A place on the screen, or a distance.
struct Point {
    f32 x = 0, y = 0;

    bool operator==(const Point&) const = default;

    static const LuaClass<Point> luaClass;
};

}  // namespace corvanta
