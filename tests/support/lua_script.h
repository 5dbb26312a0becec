#pragma once

#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "core/lua/lua_host.h"

namespace corvanta {

// A Lua state in which a test runs pieces of script.
class LuaScript {
public:
    lua_State* const L = CreateLuaState(false);

    ~LuaScript() { lua_close(L); }

    // The values of an expression or a chunk as text, separated by blanks, or the error's message.
    std::string operator()(std::string_view script) {
        lua_settop(L, 0);
        const std::string expression = "return " + std::string(script);
        if (luaL_loadbuffer(L, expression.data(), expression.size(), "=test")) {
            lua_settop(L, 0);
            luaL_loadbuffer(L, script.data(), script.size(), "=test");
        }
        if (!lua_isfunction(L, 1) || lua_pcall(L, 0, LUA_MULTRET, 0))
            return lua_tostring(L, -1);

        std::string values;
        for (int i = 1, count = lua_gettop(L); i <= count; ++i) {
            lua_getglobal(L, "tostring");
            lua_pushvalue(L, i);
            lua_call(L, 1, 1);
            values += (i > 1 ? " " : "") + std::string(lua_tostring(L, -1));
        }
        return values;
    }
};

// For tests of what scripts see.
class LuaTest : public ::testing::Test {
protected:
    struct Case {
        const char *text, *result;
    };
    void expect(std::initializer_list<Case> cases) {
        for (const Case& c : cases)
            EXPECT_EQ(script(c.text), c.result) << c.text;
    }

    LuaScript script;
};

}  // namespace corvanta
