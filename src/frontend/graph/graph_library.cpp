#include "frontend/graph/graph_library.h"

#include "core/lua/lua_binding.h"
#include "frontend/graph/fe_graph.h"
#include "frontend/graph/fe_graph_manager.h"
#include "frontend/graph/fe_input_source.h"
#include "frontend/graph/fe_script.h"
#include "frontend/graph/frontend_lua.h"

namespace corvanta {
namespace {

// The script that has pushed a graph, and its function that takes the results; empty when there is none.
struct ResultCallback {
    FEScript* script;
    String function;
};
std::vector<ResultCallback> resultCallbacks;

FEGraphManager& graphs() { return *FEGraphManager::get(); }

int pushGraph(lua_State* L) {
    const int count = lua_gettop(L);
    if (count != 1 && count != 2)
        return 0;
    const StringRef function = count == 2 ? luaArgument<StringRef>(L, 2) : StringRef();
    if (graphs().push(luaArgument<StringRef>(L, 1)))
        resultCallbacks.push_back({FEScript::running, function});
    return 0;
}

int popGraph(lua_State*) {
    if (!resultCallbacks.empty())
        resultCallbacks.pop_back();
    graphs().popTop();
    return 0;
}

int passResult(lua_State* L) {
    if (lua_gettop(L) != 1 || resultCallbacks.empty())
        return 0;
    const ResultCallback& callback = resultCallbacks.back();
    if (!callback.script || callback.function.empty())
        return 0;
    luaL_argcheck(L, lua_isstring(L, 1), 1, "number or string expected");
    callback.script->callWithValue(callback.function, L, 1);
    return 0;
}

int finishGraph(lua_State*) {
    if (FEGraph* const graph = graphs().caller())
        graph->finish();
    resultCallbacks.clear();
    return 0;
}

int initGraph(lua_State*) {
    if (FEGraph* const graph = graphs().caller())
        graph->init();
    return 0;
}

int postGraphOutcome(lua_State* L) {
    if (lua_gettop(L) == 1)
        graphs().outcome(luaArgument<StringRef>(L, 1));
    return 0;
}

int graphIsTop(lua_State* L) { return luaPush(L, graphs().isTop()); }

int graphIsInTransition(lua_State* L) {
    return luaPush(L, graphs().caller() && graphs().caller()->isTransitioning());
}

int enableCollector(lua_State* L) {
    enableLuaCollector(lua_toboolean(L, 1));
    return 0;
}

constexpr luaL_Reg graphRows[] = {
    {"push", pushGraph},
    {"pop", popGraph},
    {"is_top", graphIsTop},
    {"result", passResult},
    {"finish", finishGraph},
    {"outcome", postGraphOutcome},
    {"transition", graphIsInTransition},
    {"enable_gc", enableCollector},
    {"init", initGraph},
    {"supercontroller", supercontroller},
    {nullptr, nullptr},
};

}  // namespace

int openGraphLibrary(lua_State* L) { return openLuaLibrary(L, {.name = "graph", .functions = graphRows}); }

int supercontroller(lua_State* L) {
    if (lua_gettop(L) == 0)
        return luaPush(L, isSuperInputSource());
    if (lua_gettop(L) == 1)
        selectInputSource(lua_toboolean(L, 1));
    return 0;
}

void forgetResultCallbacks(const FEScript& script) {
    std::erase_if(resultCallbacks,
                  [&](const ResultCallback& callback) { return callback.script == &script; });
}

}  // namespace corvanta
