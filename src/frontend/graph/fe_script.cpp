#include "frontend/graph/fe_script.h"

#include <cstdio>
#include <map>
#include <utility>

#include "core/lua/lua_host.h"
#include "core/lua/lua_values.h"
#include "core/streams/input.h"
#include "frontend/graph/frontend_lua.h"
#include "frontend/graph/graph_library.h"

namespace corvanta {
namespace {

struct ScriptFile {
    std::shared_ptr<char[]> bytes;  // null when it is missing
    int size = 0;
};

std::map<HString, ScriptFile> scriptCache;  // by the compiled file's path

ScriptFile readScriptFile(StringRef path, bool cache) {
    const String compiled(path.findLastChar('.') < 0 ? path : path.beforeLast("."), ".lub");
    if (const auto kept = scriptCache.find(compiled.hash()); kept != scriptCache.end())
        return kept->second;
    ScriptFile file;
    file.bytes = Input::load(compiled, file.size);
    if (!file.bytes)
        file.bytes = Input::load(path, file.size);
    if (cache && file.bytes)
        scriptCache[compiled.hash()] = file;
    return file;
}

// The registry keeps the handler, so that a call allocates nothing.
void pushErrorHandler(lua_State* L) {
    constexpr const char* key = "frontendLuaPanic";
    lua_getfield(L, LUA_REGISTRYINDEX, key);
    if (!lua_isnil(L, -1))
        return;
    lua_pop(L, 1);
    lua_pushcfunction(L, frontendLuaPanic);
    lua_pushvalue(L, -1);
    lua_setfield(L, LUA_REGISTRYINDEX, key);
}

}  // namespace

void clearScriptCache() { scriptCache.clear(); }

FEScript::FEScript() : thread(NewLuaThread(frontendLuaState())) {}

FEScript::~FEScript() {
    forgetResultCallbacks(*this);
    for (const int reference : references)
        luaL_unref(thread, LUA_REGISTRYINDEX, reference);
    ReleaseLuaThread(thread);
}

void FEScript::load(StringRef path, bool cache) {
    if (path.empty())
        return;
    const String chunkName("@", path);
    const ScriptFile file = readScriptFile(path, cache);
    if (!file.bytes) {
        std::printf("%s is missing\n", chunkName.text + 1);
        return;
    }
    FEScript* const outer = std::exchange(running, this);
    if (luaL_loadbuffer(thread, file.bytes.get(), size_t(file.size), chunkName.text) ||
        lua_pcall(thread, 0, 0, 0)) {
        std::printf("%s: ", chunkName.text + 1);
        PrintLuaFailure(thread);
        lua_pop(thread, 1);
    }
    running = outer;
}

int FEScript::ref(StringRef name) {
    if (name.empty())
        return noFunction;
    luaPush(thread, name);
    return references.emplace_back(luaL_ref(thread, LUA_REGISTRYINDEX));
}

// A raw access, which finds only what the screen's own scripts define. Pushes nil when there is no table.
void FEScript::pushField(int table, int name) {
    if (!lua_istable(thread, table))
        return lua_pushnil(thread);
    lua_rawgeti(thread, LUA_REGISTRYINDEX, name);
    lua_rawget(thread, table);
}

// The function and its arguments are on top of the stack.
void FEScript::call(int arguments) {
    const int handler = lua_gettop(thread) - arguments;
    pushErrorHandler(thread);
    lua_insert(thread, handler);
    FEScript* const outer = std::exchange(running, this);
    if (lua_pcall(thread, arguments, 0, handler))  // out of memory, which no handler sees
        frontendLuaPanic(thread);
    running = outer;
    lua_pop(thread, 1);
}

void FEScript::callWithNumber(int function, f32 value) {
    if (function == noFunction)
        return;
    pushField(LUA_GLOBALSINDEX, function);
    call(luaPush(thread, value));
}

void FEScript::callWithNumbers(int function, f32 a, f32 b) {
    if (function == noFunction)
        return;
    pushField(LUA_GLOBALSINDEX, function);
    luaPush(thread, a);
    luaPush(thread, b);
    call(2);
}

void FEScript::callPath(std::span<const int> tables, int function) {
    if (function == noFunction)
        return;
    lua_pushvalue(thread, LUA_GLOBALSINDEX);
    const int table = lua_gettop(thread);
    for (const int name : tables) {
        pushField(table, name);
        lua_replace(thread, table);
    }
    pushField(table, function);
    lua_insert(thread, table);
    call(1);
}

void FEScript::callWithValue(StringRef function, lua_State* from, int index) {
    lua_pushvalue(from, index);
    lua_xmove(from, thread, 1);
    luaPush(thread, function);
    lua_rawget(thread, LUA_GLOBALSINDEX);
    lua_insert(thread, -2);
    call(1);
}

}  // namespace corvanta
