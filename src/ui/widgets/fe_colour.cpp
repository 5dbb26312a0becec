#include "ui/widgets/fe_colour.h"

#include <algorithm>

namespace corvanta {
namespace {

// Unlike assignments, which clamp, the arguments wrap round.
FEColour colourFromArguments(const LuaCall& call) {
    FEColour colour;
    u8* const channels[] = {&colour.red, &colour.green, &colour.blue, &colour.alpha};
    if (call.count <= int(std::size(channels)))
        for (int i = 0; i < call.count; i++)
            *channels[i] = u8(call.argument<i64>(i + 1));
    return colour;
}

u8 addBytes(int a, int b) { return u8(std::min(a + b, 255)); }
u8 subtractBytes(int a, int b) { return u8(std::max(a - b, 0)); }
u8 multiplyBytes(int a, int b) { return u8(std::min(a * b, 255)); }
u8 divideBytes(int a, int b) { return u8(b != 0 ? a / b : a != 0 ? 255 : 0); }

template <auto operation>
constexpr auto combineColours =
    combineFields<FEColour, operation, &FEColour::red, &FEColour::green, &FEColour::blue, &FEColour::alpha>;

template <u8 FEColour::*channel>
constexpr LuaPropertyRow<FEColour> channelRow(const char* name) {
    return {name, [](lua_State* L, FEColour& colour) { return luaPush(L, i32(colour.*channel)); },
            luaSet<channel>};
}

constexpr LuaPropertyRow<FEColour> colourProperties[] = {
    channelRow<&FEColour::red>("r"),     channelRow<&FEColour::green>("g"),
    channelRow<&FEColour::blue>("b"),    channelRow<&FEColour::alpha>("a"),
    channelRow<&FEColour::red>("red"),   channelRow<&FEColour::green>("green"),
    channelRow<&FEColour::blue>("blue"), channelRow<&FEColour::alpha>("alpha"),
};

constexpr LuaMetamethodRow colourMetamethods[] = {
    {"__add", combineColours<addBytes>},
    {"__sub", combineColours<subtractBytes>},
    {"__mul", combineColours<multiplyBytes>},
    {"__div", combineColours<divideBytes>},
    {"__eq", equalFields<FEColour, &FEColour::red, &FEColour::green, &FEColour::blue, &FEColour::alpha>},
};

}  // namespace

constinit const LuaClass<FEColour> FEColour::luaClass{
    .name = "colour",
    .create = colourFromArguments,
    .properties = colourProperties,
    .metamethods = colourMetamethods,
};

}  // namespace corvanta
