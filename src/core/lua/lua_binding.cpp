#include "core/lua/lua_binding.h"

#include <cstdlib>

namespace corvanta {

i32 LuaCall::index(int number) const {
    const i64 counted = argument<i64>(number);
    return counted > 0 && counted <= INT32_MAX ? i32(counted - 1) : -1;
}

int openLuaLibrary(lua_State* L, const LuaLibraryDescriptor& library) {
    constexpr luaL_Reg noFunctions[] = {{nullptr, nullptr}};
    luaL_register(L, library.name, library.functions ? library.functions : noFunctions);
    lua_binding::setConstants(L, lua_gettop(L), library.constants);
    lua_pop(L, 1);
    return 1;
}

namespace lua_binding {

void refuseObject(lua_State* L, const char* className, const char* member) {
    luaL_error(L, "%s.%s: this is no %s", className, member, className);
    std::abort();  // not reached
}

void refuseValue(lua_State* L, const char* className) {
    const char* const name = lua_isstring(L, 2) ? lua_tostring(L, 2) : luaL_typename(L, 2);
    luaL_error(L, "%s.%s can't be set", className, name);
    std::abort();  // not reached
}

void setConstants(lua_State* L, int table, std::span<const LuaConstantRow> constants) {
    for (const LuaConstantRow& row : constants) {
        lua_pushnumber(L, row.value);
        lua_setfield(L, table, row.name);
    }
}

void setFunction(lua_State* L, int table, const char* name, lua_CFunction function, int upvalues,
                 int environment) {
    lua_pushcclosure(L, function, upvalues);
    lua_pushvalue(L, environment);
    lua_setfenv(L, -2);
    lua_setfield(L, table, name);
}

}  // namespace lua_binding
}  // namespace corvanta
