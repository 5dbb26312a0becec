#include "ui/widgets/point.h"

#include <gtest/gtest.h>

#include "tests/support/lua_script.h"

namespace corvanta {
namespace {

using PointTest = LuaTest;

TEST_F(PointTest, CountsInScripts) {
    LuaBinding<Point>::open(script.L);
    script("function xy(p) return p.x, p.y end");
    expect({
        {"xy(point())", "0 0"},
        {"xy(point(3))", "3 0"},
        {"xy(point(3, 4))", "3 4"},
        {"xy(point(1, 2, 3))", "0 0"},
        {"xy(point.new())", "0 0"},
        {"xy(point.new(1, 2))", "2 0"},
        {"xy(point:new(1, 2))", "1 2"},
        {"xy(point(8, 6) + point(2, 3))", "10 9"},
        {"xy(point(8, 6) - point(2, 3))", "6 3"},
        {"xy(point(8, 6) * point(2, 3))", "16 18"},
        {"xy(point(8, 6) / point(2, 3))", "4 2"},
        {"point(8, 6) == point(8, 6), point(8, 6) == point(8, 7)", "true false"},
        {"local p = point() p.x = 5 p.y = '6' return xy(p)", "5 6"},
        {"point(1) + 1", "test:1: bad argument #2 to '?' (point expected, got number)"},
    });
}

}  // namespace
}  // namespace corvanta
