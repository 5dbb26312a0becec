#include "core/lua/lua_binding.h"

#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/lua_script.h"

namespace corvanta {
namespace {

// A class whose objects scripts make.
struct Crate {
    explicit Crate(i32 kilograms) : weight(kilograms) { ++count; }
    Crate(const Crate&) = delete;
    ~Crate() {
        weight = -1;
        --count;
    }

    i32 weight;
    u8 label = 7;

    static inline int count = 0;
    static const LuaClass<Crate> luaClass;
};

// The script may no longer refer to the object while this runs.
int weightLater(const LuaCall& call, Crate& crate) {
    lua_gc(call.L, LUA_GCCOLLECT, 0);
    lua_gc(call.L, LUA_GCCOLLECT, 0);
    return luaPush(call.L, crate.weight) + luaPush(call.L, call.count);
}

constexpr LuaConstantRow crateConstants[] = {{"heaviest", 100}};
constexpr LuaPropertyRow<Crate> crateProperties[] = {
    {"weight", luaGet<&Crate::weight>},
    {"label", luaGet<&Crate::label>, luaSet<&Crate::label>},
};
constexpr LuaMethodRow<Crate> crateMethods[] = {{"weightLater", weightLater}};

const LuaClass<Crate> Crate::luaClass{
    .name = "crate",
    .create = [](const LuaCall& call) { return Crate(call.argument<i32>(1)); },
    .constants = crateConstants,
    .properties = crateProperties,
    .methods = crateMethods,
};

// A class with one object.
struct Store {
    String owner = "nobody";
    f32 rent = 0.5f;
    i32 stock = 0;

    void hand(String to) { owner = to; }
    f32 rentFor(i32 months, i32 rooms) const { return rent * f32(months * rooms); }

    static const LuaClass<Store> luaClass;
};

constexpr LuaConstantRow storeConstants[] = {{"floors", 3}};
constexpr LuaMethodRow<Store> storeMethods[] = {
    {"owner", luaSetting<&Store::owner>},
    {"rent", luaSetting<&Store::rent>},
    {"stock", luaSetting<&Store::stock>},
    {"hand", luaMethod<&Store::hand>},
    {"rentFor", luaMethod<&Store::rentFor>},
    {"weigh", [](const LuaCall& call,
                 Store&) { return luaPush(call.L, LuaBinding<Crate>::argument(call.L, 1).weight); }},
};

const LuaClass<Store> Store::luaClass{
    .name = "__store__",
    .object = "store",
    .constants = storeConstants,
    .methods = storeMethods,
};

class LuaBindingTest : public LuaTest {
protected:
    Store store;

    LuaBindingTest() {
        LuaBinding<Crate>::open(script.L);
        LuaBinding<Store>::open(script.L, store);
        EXPECT_EQ(lua_gettop(script.L), 0);
    }
};

TEST_F(LuaBindingTest, ScriptsMakeAndUseObjects) {
    expect({
        {"crate(5).weight", "5"},
        {"crate:new(5).weight", "5"},
        {"crate.new(5)", "test:1: bad argument #1 to 'new' (number expected, got no value)"},
        {"crate.heaviest, crate(5).heaviest", "100 100"},
        {"crate(5).colour", "nil"},
        {"crate(5).__index", "nil"},
        {"crate(5).__gc", "nil"},
        {"getmetatable(crate(5)) == crate", "true"},
        {"tostring(crate(5)):match '^crate %(0x%x+%)$' ~= nil", "true"},
        {"crate(5):weightLater(true, false)", "5 2"},
        {"c = crate(5) c.label = 300 return c.label", "255"},
        {"c.weight = 6", "test:1: crate.weight can't be set"},
        {"c.colour = 6", "test:1: crate.colour can't be set"},
        {"c.weightLater()", "test:1: crate.weightLater: this is no crate"},
        {"c.weightLater(store)", "test:1: crate.weightLater: this is no crate"},
        {"c.weightLater 'text'", "test:1: crate.weightLater: this is no crate"},
        {"debug.getmetatable(c).__index(store, 'weight')", "test:1: crate.weight: this is no crate"},
        {"crate.weight = 'of all crates' return crate(5).weight", "5"},
    });
}

TEST_F(LuaBindingTest, TheOnlyObjectIsAGlobal) {
    expect({
        {"store.owner()", "nobody"},
        {"store.owner 'Ann' return store.owner()", "Ann"},
        {"store.owner('Ann', 'Bob')", ""},
        {"store.rent '0.25' return store.rent()", "0.25"},
        {"store.rent 'much'", "test:1: bad argument #1 to 'rent' (number expected, got string)"},
        {"store.rent(2) return store.rentFor(12, 3)", "72"},
        {"store.rentFor(12)", ""},
        {"store.stock(-1) return store.stock()", "4294967295"},
        {"store.hand 'Bob'", ""},
        {"store.owner()", "Bob"},
        {"store.weigh(crate(8))", "8"},
        {"store.weigh(store)", "test:1: bad argument #1 to 'weigh' (crate expected, got userdata)"},
        {"store.floors, __store__.floors", "3 3"},
        {"store.floors = 4", "test:1: store.floors can't be set"},
        {"getmetatable(store) == __store__", "true"},
        {"owner = store.owner store = nil return owner()", "test:1: store.owner: this is no store"},
        {"store = {} return owner()", "test:1: store.owner: this is no store"},
    });
    EXPECT_STREQ(store.owner.text, "Bob");

    LuaBinding<Store>::open(script.L, store);  // again
    lua_State* const thread = NewLuaThread(script.L);
    EXPECT_EQ(luaL_dostring(thread, "return owner()"), 0);
    EXPECT_STREQ(lua_tostring(thread, -1), "Bob");
}

TEST_F(LuaBindingTest, TheCollectorFreesObjects) {
    const int before = Crate::count;
    script("kept = crate(1) for i = 1, 1000 do crate(i) end collectgarbage()");
    EXPECT_EQ(Crate::count, before + 1);
    script("pcall(crate) kept = nil collectgarbage()");
    EXPECT_EQ(Crate::count, before);
}

TEST_F(LuaBindingTest, LibrariesAddToTables) {
    constexpr luaL_Reg functions[] = {
        {"twice", [](lua_State* L) { return luaPush(L, 2 * luaArgument<i32>(L, 1)); }}, {nullptr, nullptr}};
    constexpr LuaConstantRow constants[] = {{"lightest", 1}};
    openLuaLibrary(script.L, {.name = "numbers", .functions = functions, .constants = constants});
    openLuaLibrary(script.L, {.name = "crate", .constants = constants});
    expect({
        {"numbers.twice(numbers.lightest)", "2"},
        {"crate.lightest, crate(5).weight", "1 5"},
    });
}

TEST(LuaArgument, NumbersAreCutToTheirType) {
    struct Case {
        f64 number;
        i64 i64Value;
        i32 i32Value;
        u8 u8Value;
        f32 f32Value;
    };
    lua_State* const L = CreateLuaState(false);
    for (const Case& c : {
             Case{-1.9, -1, -1, 0, -1.9f},
             {300.9, 300, 300, 255, 300.9f},
             {4294967295, 4294967295, -1, 255, 4294967296.0f},
             {1e10, 10000000000, -1, 255, 1e10f},
             {-1e10, -10000000000, INT32_MIN, 0, -1e10f},
             {std::nan(""), 0, 0, 0, 0},
             {HUGE_VAL, INT64_MAX, -1, 255, std::numeric_limits<f32>::max()},
         }) {
        SCOPED_TRACE(c.number);
        lua_pushnumber(L, c.number);
        EXPECT_EQ(luaArgument<i64>(L, -1), c.i64Value);
        EXPECT_EQ(luaArgument<i32>(L, -1), c.i32Value);
        EXPECT_EQ(luaArgument<u8>(L, -1), c.u8Value);
        EXPECT_EQ(luaArgument<f32>(L, -1), c.f32Value);
        lua_pop(L, 1);
    }
    lua_close(L);
}

}  // namespace
}  // namespace corvanta
