#pragma once

#include <algorithm>
#include <array>

#include <bit>

#include "ui/widgets/value_fields.h"

namespace corvanta {

// In sprites and pens an alpha of 128 is opaque, and with a texture 128 leaves its colours as they are.
struct FEColour {
    u8 red = 0, green = 0, blue = 0, alpha = 255;

    u32 packed() const { return std::bit_cast<u32>(*this); }  // red in the lowest byte

    static const LuaClass<FEColour> luaClass;
};

constexpr FEColour neutralColour{127, 127, 127, 127};

struct CornerColours {
    CornerColours(FEColour all = neutralColour)
        : bottomLeft(all), bottomRight(all), topLeft(all), topRight(all) {}

    FEColour bottomLeft, bottomRight, topLeft, topRight;
};

// Methods for classes with a member `colours` of type CornerColours: one sets all four, the other returns or
// sets one.
int luaAllCorners(const LuaCall& call, auto& object) {
    if (call.count == 1)
        object.colours = LuaBinding<FEColour>::argument(call.L, call.before + 1);
    return 0;
}
template <FEColour CornerColours::*corner>
int luaCorner(const LuaCall& call, auto& object) {
    return getOrSetValue(call, object.colours.*corner);
}

// The class's own methods, and the corner methods under all their names.
template <class Class, size_t count>
constexpr auto withCornerMethods(const LuaMethodRow<Class> (&own)[count]) {
    constexpr LuaMethodRow<Class> corners[] = {
        {"colour", luaAllCorners},
        {"colourbl", luaCorner<&CornerColours::bottomLeft>},
        {"colourbr", luaCorner<&CornerColours::bottomRight>},
        {"colourtl", luaCorner<&CornerColours::topLeft>},
        {"colourtr", luaCorner<&CornerColours::topRight>},
        {"colourbottomleft", luaCorner<&CornerColours::bottomLeft>},
        {"colourbottomright", luaCorner<&CornerColours::bottomRight>},
        {"colourtopleft", luaCorner<&CornerColours::topLeft>},
        {"colourtopright", luaCorner<&CornerColours::topRight>},
    };
    std::array<LuaMethodRow<Class>, count + std::size(corners)> all{};
    std::ranges::copy(corners, std::ranges::copy(own, all.begin()).out);
    return all;
}

}  // namespace corvanta
