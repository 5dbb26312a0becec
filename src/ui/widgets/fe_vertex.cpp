#include "ui/widgets/fe_vertex.h"

#include <functional>

#include "ui/widgets/value_fields.h"

namespace corvanta {
namespace {

template <auto operation>
constexpr auto combineVertices =
    combineFields<FEVertex, operation, &FEVertex::x, &FEVertex::y, &FEVertex::z, &FEVertex::w>;

constexpr LuaPropertyRow<FEVertex> vertexProperties[] = {
    {"x", luaGet<&FEVertex::x>, luaSet<&FEVertex::x>},
    {"y", luaGet<&FEVertex::y>, luaSet<&FEVertex::y>},
    {"z", luaGet<&FEVertex::z>, luaSet<&FEVertex::z>},
    {"w", luaGet<&FEVertex::w>, luaSet<&FEVertex::w>},
};

constexpr LuaMetamethodRow vertexMetamethods[] = {
    {"__add", combineVertices<std::plus<f32>{}>},
    {"__sub", combineVertices<std::minus<f32>{}>},
    {"__mul", combineVertices<std::multiplies<f32>{}>},
    {"__eq", equalFields<FEVertex, &FEVertex::x, &FEVertex::y, &FEVertex::z>},
};

}  // namespace

constinit const LuaClass<FEVertex> FEVertex::luaClass{
    .name = "vertex",
    .create = valueFromArguments<FEVertex, &FEVertex::x, &FEVertex::y, &FEVertex::z, &FEVertex::w>,
    .properties = vertexProperties,
    .metamethods = vertexMetamethods,
};

}  // namespace corvanta
