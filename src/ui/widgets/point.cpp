#include "ui/widgets/point.h"

#include <functional>

#include "platform/numbers.h"
#include "ui/widgets/value_fields.h"

namespace corvanta {
namespace {

template <auto operation>
constexpr auto combinePoints = combineFields<Point, operation, &Point::x, &Point::y>;

constexpr LuaPropertyRow<Point> pointProperties[] = {
    {"x", luaGet<&Point::x>, luaSet<&Point::x>},
    {"y", luaGet<&Point::y>, luaSet<&Point::y>},
};

constexpr LuaMetamethodRow pointMetamethods[] = {
    {"__add", combinePoints<std::plus<f32>{}>},         {"__sub", combinePoints<std::minus<f32>{}>},
    {"__mul", combinePoints<std::multiplies<f32>{}>},   {"__div", combinePoints<platform::safeDivide>},
    {"__eq", equalFields<Point, &Point::x, &Point::y>},
};

}  // namespace

constinit const LuaClass<Point> Point::luaClass{
    .name = "point",
    .create = valueFromArguments<Point, &Point::x, &Point::y>,
    .properties = pointProperties,
    .metamethods = pointMetamethods,
};

}  // namespace corvanta
