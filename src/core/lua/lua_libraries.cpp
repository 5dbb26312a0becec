#include "core/lua/lua_libraries.h"

#include <cmath>
#include <cstring>
#include <ctime>

#include "core/lua/lua_host.h"
#include "core/maths/trigonometry.h"
#include "core/time.h"
#include "platform/numbers.h"
#include "platform/system.h"

namespace corvanta {
namespace {

// Base library

int loadFile(lua_State* L) {
    if (LoadLuaFile(L, luaL_checkstring(L, 1)))
        return 1;
    lua_pushnil(L);
    lua_insert(L, -2);
    return 2;
}

int doFile(lua_State* L) {
    const char* const path = luaL_checkstring(L, 1);
    lua_settop(L, 1);
    if (!LoadLuaFile(L, path))
        return lua_error(L);
    lua_call(L, 0, LUA_MULTRET);
    return lua_gettop(L) - 1;
}

constexpr luaL_Reg baseFunctions[] = {{"loadfile", loadFile}, {"dofile", doFile}, {}};

// Mathematics

template <f32 (*function)(f32)>
int mathFunction(lua_State* L) {
    lua_pushnumber(L, function(f32(luaL_checknumber(L, 1))));
    return 1;
}

int mathAtan2(lua_State* L) {
    lua_pushnumber(L, atan2f(f32(luaL_checknumber(L, 1)), f32(luaL_checknumber(L, 2))));
    return 1;
}

// A fraction below 1, or an integer from 1 or the first argument to the last one.
int mathRandom(lua_State* L) {
    const lua_Number fraction = platform::nextRandom() / 2147483648.0;
    const int limits = lua_gettop(L);
    if (limits == 0) {
        lua_pushnumber(L, fraction);
        return 1;
    }
    if (limits > 2)
        return luaL_error(L, "wrong number of arguments");
    const lua_Number low = limits == 2 ? std::trunc(luaL_checknumber(L, 1)) : 1;
    const lua_Number high = std::trunc(luaL_checknumber(L, limits));
    luaL_argcheck(L, low <= high, limits, "interval is empty");
    lua_pushnumber(L, low + std::floor(fraction * (high - low + 1)));
    return 1;
}

int mathRandomSeed(lua_State* L) {
    platform::seedRandom(u32(platform::truncToInt(luaL_checknumber(L, 1))));
    return 0;
}

constexpr luaL_Reg mathFunctions[] = {{"sin", mathFunction<sinf>},
                                      {"cos", mathFunction<cosf>},
                                      {"acos", mathFunction<acosf>},
                                      {"atan2", mathAtan2},
                                      {"random", mathRandom},
                                      {"randomseed", mathRandomSeed},
                                      {}};

// Operating system: a clock that starts with the program and counts in UTC; no shell, environment or files.

struct DateField {
    const char* name;
    int tm::*member;
    int offset;       // of the script's value
    int whenMissing;  // -1: must be there
};

constexpr DateField dateFields[] = {
    {"year", &tm::tm_year, 1900, -1}, {"month", &tm::tm_mon, 1, -1}, {"day", &tm::tm_mday, 0, -1},
    {"hour", &tm::tm_hour, 0, 12},    {"min", &tm::tm_min, 0, 0},    {"sec", &tm::tm_sec, 0, 0},
};

int osClock(lua_State* L) {
    lua_pushnumber(L, Now() / 1000.0);
    return 1;
}

int osTime(lua_State* L) {
    if (lua_isnoneornil(L, 1)) {
        lua_pushnumber(L, Seconds());
        return 1;
    }
    luaL_checktype(L, 1, LUA_TTABLE);
    tm date = {};
    for (const DateField& field : dateFields) {
        lua_getfield(L, 1, field.name);
        if (!lua_isnumber(L, -1) && field.whenMissing < 0)
            return luaL_error(L, "field '%s' missing in date table", field.name);
        const int value = lua_isnumber(L, -1) ? int(lua_tointeger(L, -1)) : field.whenMissing;
        date.*field.member = value - field.offset;
    }
    lua_pushnumber(L, lua_Number(timegm(&date)));
    return 1;
}

int osDate(lua_State* L) {
    const char* format = luaL_optstring(L, 1, "%c");
    const time_t time = platform::truncToInt(luaL_optnumber(L, 2, Now() / 1000));
    if (*format == '!')
        ++format;
    tm date;
    if (!gmtime_r(&time, &date)) {
        lua_pushnil(L);
        return 1;
    }

    if (std::strcmp(format, "*t") == 0) {
        lua_newtable(L);
        for (const DateField& field : dateFields) {
            lua_pushinteger(L, date.*field.member + field.offset);
            lua_setfield(L, -2, field.name);
        }
        lua_pushinteger(L, date.tm_wday + 1);
        lua_setfield(L, -2, "wday");
        lua_pushinteger(L, date.tm_yday + 1);
        lua_setfield(L, -2, "yday");
        lua_pushboolean(L, false);
        lua_setfield(L, -2, "isdst");
        return 1;
    }

    luaL_Buffer text;
    luaL_buffinit(L, &text);
    for (; *format; ++format) {
        if (format[0] != '%' || format[1] == 0) {
            luaL_addchar(&text, *format);
            continue;
        }
        const char conversion[] = {'%', *++format, 0};
        char piece[200];
        luaL_addlstring(&text, piece, std::strftime(piece, sizeof piece, conversion, &date));
    }
    luaL_pushresult(&text);
    return 1;
}

int osDifferenceOfTimes(lua_State* L) {
    lua_pushnumber(L, luaL_checknumber(L, 1) - luaL_optnumber(L, 2, 0));
    return 1;
}

int osExecute(lua_State* L) {
    lua_pushinteger(L, lua_isnoneornil(L, 1) ? 0 : -1);
    return 1;
}

int osExit(lua_State* L) { platform::system::exit(int(luaL_optinteger(L, 1, 0))); }

int osGetEnvironment(lua_State* L) {
    lua_pushnil(L);
    return 1;
}

int osRefuseFile(lua_State* L) {
    lua_pushnil(L);
    lua_pushfstring(L, "%s: scripts change no files", luaL_checkstring(L, 1));
    lua_pushinteger(L, -1);
    return 3;
}

int osSetLocale(lua_State* L) {  // there is only one
    const StringRef locale = luaL_optstring(L, 1, "");
    if (locale.empty() || locale.equalsExact("C"))
        lua_pushliteral(L, "C");
    else
        lua_pushnil(L);
    return 1;
}

int osTemporaryName(lua_State* L) { return luaL_error(L, "there are no temporary files"); }

constexpr luaL_Reg osFunctions[] = {{"clock", osClock},
                                    {"date", osDate},
                                    {"difftime", osDifferenceOfTimes},
                                    {"execute", osExecute},
                                    {"exit", osExit},
                                    {"getenv", osGetEnvironment},
                                    {"remove", osRefuseFile},
                                    {"rename", osRefuseFile},
                                    {"setlocale", osSetLocale},
                                    {"time", osTime},
                                    {"tmpname", osTemporaryName},
                                    {}};

}  // namespace

void OpenLuaLibraries(lua_State* L) {
    for (const lua_CFunction open :
         {luaopen_base, luaopen_string, luaopen_math, luaopen_table, luaopen_debug}) {
        lua_pushcfunction(L, open);
        lua_call(L, 0, 0);
    }
    luaL_register(L, "_G", baseFunctions);
    luaL_register(L, LUA_MATHLIBNAME, mathFunctions);
    luaL_register(L, LUA_OSLIBNAME, osFunctions);
    lua_settop(L, 0);
}

}  // namespace corvanta
