#include <benchmark/benchmark.h>

#include <cstdlib>

#include "core/lua/lua_binding.h"
#include "core/lua/lua_host.h"
#include "core/lua/lua_pool.h"
#include "game/lua_game_config.h"
#include "game/online/lua_network_config.h"

namespace {

using namespace corvanta;

struct Engine {
    i32 speed = 0;

    static const LuaClass<Engine> luaClass;
};

constexpr LuaConstantRow constants[] = {{"limit", 19000}};
constexpr LuaMethodRow<Engine> methods[] = {{"speed", luaSetting<&Engine::speed>}};

const LuaClass<Engine> Engine::luaClass{
    .name = "__engine__",
    .object = "engine",
    .constants = constants,
    .methods = methods,
};

constexpr luaL_Reg plainFunctions[] = {
    {"speed", [](lua_State* L) { return luaPush(L, 0); }},
    {nullptr, nullptr},
};

// The same statement a hundred times; the loop around them hardly counts.
void runStatement(benchmark::State& state, std::string statement) {
    static Engine engine;
    lua_State* const L = CreateLuaState(true);
    LuaBinding<Engine>::open(L, engine);
    openLuaLibrary(L, {.name = "plain", .functions = plainFunctions});

    std::string script = "local x ";
    for (int i = 0; i < 100; ++i)
        script += statement + " ";
    luaL_loadstring(L, script.c_str());
    for (auto _ : state) {
        lua_pushvalue(L, -1);
        lua_call(L, 0, 0);
    }
    state.SetItemsProcessed(state.iterations() * 100);
    lua_close(L);
}

BENCHMARK_CAPTURE(runStatement, "plain", "x = plain.speed()")->Name("Lua: a plain function of a table");
BENCHMARK_CAPTURE(runStatement, "method", "x = engine.speed()")->Name("Lua: a method of a bound object");
BENCHMARK_CAPTURE(runStatement, "constant", "x = engine.limit")->Name("Lua: a constant of a bound object");

// A state's allocator, which counts the bytes that would come from the state's pool.
void* countPoolBytes(void* counted, void* old, size_t oldSize, size_t newSize) {
    const auto fromPool = [](size_t size) {
        constexpr i64 granularity = PoolStrategy::granularity;
        return size <= PoolStrategy::largestBlock ? (i64(size) + granularity - 1) & -granularity : 0;
    };
    *static_cast<i64*>(counted) += fromPool(newSize) - fromPool(oldSize);
    if (newSize > 0)
        return std::realloc(old, newSize);
    std::free(old);
    return nullptr;
}

void openGameObjects(benchmark::State& state) {
    i64 poolBytes = 0;
    for (auto _ : state) {
        i64 counted = 0;
        lua_State* const L = lua_newstate(countPoolBytes, &counted);
        const i64 before = counted;
        LuaGameConfig::registerLua(L);  // with point
        LuaNetworkConfig::registerLua(L);
        lua_gc(L, LUA_GCCOLLECT, 0);
        poolBytes = counted - before;
        lua_close(L);
    }
    state.counters["pool bytes"] = f64(poolBytes);
}
BENCHMARK(openGameObjects)->Name("Lua: a state with game, net and point");

}  // namespace
