#include "core/lua/lua_host.h"

#include <cstdio>
#include <memory>

#include "core/lua/lua_heap.h"
#include "core/lua/lua_libraries.h"
#include "core/streams/input.h"
#include "platform/system.h"

namespace corvanta {
namespace {

constexpr const char* threadTable = "__THREAD";  // a global: the living threads by number
int nextThreadNumber = 0;

int endProgram(lua_State* L) {
    PrintLuaFailure(L);
    platform::system::exit(1);
}

}  // namespace

lua_State* CreateLuaState(bool gamePool) {
    lua_State* const L = LuaHeap::NewState(gamePool);
    lua_atpanic(L, endProgram);
    OpenLuaLibraries(L);
    return L;
}

lua_State* NewLuaThread(lua_State* L) {
    lua_getglobal(L, threadTable);
    if (!lua_istable(L, -1)) {
        lua_pop(L, 1);
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_setglobal(L, threadTable);
    }
    lua_State* const thread = lua_newthread(L);
    lua_rawseti(L, -2, nextThreadNumber++);
    lua_pop(L, 1);

    lua_newtable(thread);  // its globals
    lua_newtable(thread);  // the metatable of its globals
    lua_pushvalue(thread, LUA_GLOBALSINDEX);
    lua_setfield(thread, -2, "__index");
    lua_setmetatable(thread, -2);
    lua_replace(thread, LUA_GLOBALSINDEX);
    return thread;
}

void ReleaseLuaThread(lua_State* thread) {
    const int top = lua_gettop(thread);
    lua_getglobal(thread, threadTable);
    const int table = top + 1;
    for (lua_pushnil(thread); lua_next(thread, table); lua_pop(thread, 1)) {
        if (lua_tothread(thread, -1) != thread)
            continue;
        lua_pop(thread, 1);
        lua_pushnil(thread);
        lua_rawset(thread, table);
        break;
    }
    lua_settop(thread, top);
}

void PrintLuaFailure(lua_State* L) {
    const char* const message = lua_tostring(L, -1);
    std::printf("%s\n", message ? message : "a script failed without a message");
}

bool LoadLuaFile(lua_State* L, StringRef path) {
    int size = 0;
    const std::unique_ptr<char[]> script = Input::load(path, size);
    const String chunkName("@", path);
    if (!script) {
        lua_pushfstring(L, "cannot open %s", chunkName.text + 1);
        return false;
    }
    return luaL_loadbuffer(L, script.get(), size, chunkName.text) == 0;
}

bool RunLuaFile(lua_State* L, StringRef path) {
    return LoadLuaFile(L, path) && lua_pcall(L, 0, LUA_MULTRET, 0) == 0;
}

}  // namespace corvanta
