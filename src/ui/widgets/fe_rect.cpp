#include "ui/widgets/fe_rect.h"

#include <functional>

#include "platform/numbers.h"
#include "ui/widgets/value_fields.h"

namespace corvanta {
namespace {

template <auto operation>
constexpr auto combineRectangles =
    combineFields<FERect, operation, &FERect::x, &FERect::y, &FERect::width, &FERect::height>;

constexpr LuaPropertyRow<FERect> rectangleProperties[] = {
    {"x", luaGet<&FERect::x>, luaSet<&FERect::x>},
    {"y", luaGet<&FERect::y>, luaSet<&FERect::y>},
    {"w", luaGet<&FERect::width>, luaSet<&FERect::width>},
    {"h", luaGet<&FERect::height>, luaSet<&FERect::height>},
    {"width", luaGet<&FERect::width>, luaSet<&FERect::width>},
    {"height", luaGet<&FERect::height>, luaSet<&FERect::height>},
};

constexpr LuaMetamethodRow rectangleMetamethods[] = {
    {"__add", combineRectangles<std::plus<f32>{}>},
    {"__sub", combineRectangles<std::minus<f32>{}>},
    {"__mul", combineRectangles<std::multiplies<f32>{}>},
    {"__div", combineRectangles<platform::safeDivide>},
    {"__eq", equalFields<FERect, &FERect::x, &FERect::y, &FERect::width, &FERect::height>},
};

}  // namespace

constinit const LuaClass<FERect> FERect::luaClass{
    .name = "rectangle",
    .create = valueFromArguments<FERect, &FERect::x, &FERect::y, &FERect::width, &FERect::height>,
    .properties = rectangleProperties,
    .metamethods = rectangleMetamethods,
};

}  // namespace corvanta
