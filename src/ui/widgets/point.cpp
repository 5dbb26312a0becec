#include "ui/widgets/point.h"

#include <functional>

#include "platform/numbers.h"

namespace corvanta {
namespace {

using Binding = LuaBinding<Point>;

Point create(const LuaCall& call) {
    Point point;
    if (call.count > 2)
        return point;
    if (call.count > 0)
        point.x = call.argument<f32>(1);
    if (call.count > 1)
        point.y = call.argument<f32>(2);
    return point;
}

template <auto operation>
int combine(lua_State* L) {
    const Point &a = Binding::argument(L, 1), &b = Binding::argument(L, 2);
    return Binding::push(L, {operation(a.x, b.x), operation(a.y, b.y)});
}

int equal(lua_State* L) { return luaPush(L, Binding::argument(L, 1) == Binding::argument(L, 2)); }

constexpr LuaPropertyRow<Point> properties[] = {
    {"x", luaGet<&Point::x>, luaSet<&Point::x>},
    {"y", luaGet<&Point::y>, luaSet<&Point::y>},
};

constexpr LuaMetamethodRow metamethods[] = {
    {"__add", combine<std::plus<f32>{}>},
    {"__sub", combine<std::minus<f32>{}>},
    {"__mul", combine<std::multiplies<f32>{}>},
    {"__div", combine<platform::safeDivide>},
    {"__eq", equal},
};

}  // namespace

constinit const LuaClass<Point> Point::luaClass{
    .name = "point",
    .create = create,
    .properties = properties,
    .metamethods = metamethods,
};

}  // namespace corvanta
