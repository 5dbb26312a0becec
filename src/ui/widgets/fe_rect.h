#pragma once

#include <algorithm>

#include "core/lua/lua_binding.h"

namespace corvanta {

// A part of the screen or of a texture, with y growing upwards. Width and height may be negative.
struct FERect {
    f32 x = 0, y = 0, width = 0, height = 0;

    f32 left() const { return std::min(x, x + width); }
    f32 right() const { return std::max(x, x + width); }
    f32 bottom() const { return std::min(y, y + height); }
    f32 top() const { return std::max(y, y + height); }

    bool operator==(const FERect&) const = default;

    static const LuaClass<FERect> luaClass;
};

}  // namespace corvanta
