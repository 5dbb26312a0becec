#include "core/lua/lua_host.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "core/lua/lua_heap.h"
#include "core/maths/trigonometry.h"
#include "core/memory/memory.h"
#include "core/streams/memory_streams.h"
#include "core/thread.h"
#include "core/time.h"

namespace corvanta {
namespace {

// Runs a text as the file "test.lua". The state's last value is its result or the message.
bool run(lua_State* L, std::string_view script) {
    const InputMemSource file("test.lua", script.data(), int(script.size()), "memory");
    lua_settop(L, 0);
    return RunLuaFile(L, "test.lua");
}

std::string resultOf(lua_State* L, std::string_view script) {
    run(L, script);
    const char* const text = lua_tostring(L, -1);
    return text ? text : luaL_typename(L, -1);
}

std::string number(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.14g", value);
    return text;
}

TEST(LuaHost, RunsFilesAndNamesTheCauseOfFailures) {
    lua_State* const L = CreateLuaState(true);
    const struct {
        const char *name, *script;
        bool works;
        const char* result;
    } cases[] = {
        {"source", "return 'ran'", true, "ran"},
        {"a mistake", "x = 1\ny = = 2", false, "test.lua:2: unexpected symbol near '='"},
        {"an error", "\n\nerror 'stop'", false, "test.lua:3: stop"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(run(L, c.script), c.works) << c.name;
        EXPECT_STREQ(lua_tostring(L, -1), c.result) << c.name;
    }

    EXPECT_FALSE(RunLuaFile(L, "missing.lua"));
    EXPECT_STREQ(lua_tostring(L, -1), "cannot open missing.lua");

    run(L, "return string.dump(function() return 'compiled' end)");
    size_t size;
    const char* const chunk = lua_tolstring(L, -1, &size);
    EXPECT_EQ(resultOf(L, std::string(chunk, size)), "compiled");
    lua_close(L);
}

TEST(LuaHost, LibrariesReachTheGameAndNotTheHost) {
    const std::string sample = "return 'included'";
    const InputMemSource file("include.lua", sample.data(), int(sample.size()), "memory");
    lua_State* const L = CreateLuaState(false);
    for (Now(); Now() < 2;)  // the clock begins with the first question
        Thread::Sleep(1);
    const struct {
        const char* expression;
        std::string result;
    } cases[] = {
        {"dofile 'include.lua'", "included"},
        {"select('#', dofile('include.lua', 1, 2))", "1"},
        {"loadfile 'include.lua' ()", "included"},
        {"select(2, loadfile '/etc/passwd')", "cannot open /etc/passwd"},
        {"tostring(io) .. tostring(require) .. tostring(package)", "nilnilnil"},
        {"os.execute()", "0"},
        {"os.execute 'true'", "-1"},
        {"os.getenv 'PATH'", "nil"},
        {"select('#', os.remove 'file')", "3"},
        {"os.setlocale()", "C"},
        {"os.setlocale 'de_DE.UTF-8'", "nil"},
        {"pcall(os.tmpname)", "there are no temporary files"},
        {"os.date('%Y-%m-%d %H:%M:%S', 86400)", "1970-01-02 00:00:00"},
        {"os.date('!%H 100%', 3600)", "01 100%"},
        {"os.date('*t', 86400).day", "2"},
        {"os.date('*t', 86400).wday", "6"},
        {"os.date('*t', 86400).yday", "2"},
        {"os.date('%Y', 1e30)", "nil"},
        {"os.difftime(5, 3)", "2"},
        {"os.time {year = 1970, month = 1, day = 1}", "43200"},
        {"os.time {year = 1970, month = 1, day = 2, hour = 1}", "90000"},
        {"tostring(os.time() < 1000 and math.abs(os.clock() - os.time()) < 1)", "true"},
        {"math.cos(0)", number(cosf(0))},
        {"math.atan2(1, -2)", number(atan2f(1, -2))},
        {"math.randomseed(1) or math.random()", number(1103527590 / 2147483648.0)},
        {"math.randomseed(1) or math.random(10)", "6"},
        {"math.randomseed(1) or math.random(-3, 3)", "0"},
        {"math.random(1.9, 1.9)", "1"},
        {"pcall(math.random, 0)", "bad argument #1 to '?' (interval is empty)"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(resultOf(L, std::string("return ") + c.expression), c.result) << c.expression;
    EXPECT_EXIT(run(L, "os.exit(3)"), ::testing::ExitedWithCode(3), "");
    lua_close(L);
}

TEST(LuaHost, ErrorsOutsideProtectedCallsEndTheProgram) {
    const auto fail = [] {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        lua_State* const L = CreateLuaState(true);
        lua_getglobal(L, "error");
        lua_pushliteral(L, "nobody listens");
        lua_call(L, 1, 0);
    };
    EXPECT_EXIT(fail(), ::testing::ExitedWithCode(1), "nobody listens");
}

TEST(LuaThread, ReadsAllGlobalsAndWritesItsOwn) {
    lua_State* const L = CreateLuaState(false);
    run(L, "shared = 'shared'");
    lua_State* const first = NewLuaThread(L);
    lua_State* const second = NewLuaThread(L);
    run(first, "own = 'first'");
    EXPECT_EQ(resultOf(first, "return shared .. ' ' .. own"), "shared first");
    EXPECT_EQ(resultOf(second, "return own"), "nil");
    EXPECT_EQ(resultOf(L, "return own"), "nil");

    ReleaseLuaThread(first);
    run(L, "return select(2, next(__THREAD))");
    EXPECT_EQ(lua_tothread(L, -1), second) << "the other one is kept";
    lua_close(L);
}

TEST(LuaThread, LeavesNothingBehindWhenReleased) {
    LuaHeap::Init(0, 512 * 1024);
    lua_State* const L = CreateLuaState(false);
    const auto showScreen = [&](int number) {
        lua_State* const screen = NewLuaThread(L);
        const std::string script = "items = {} for i = 1, 2000 do items[i] = {string.rep('x', i % " +
                                   std::to_string(400 + number) + ")} end";
        EXPECT_TRUE(run(screen, script)) << lua_tostring(screen, -1);
        LuaHeap::SetPoolMode(false, 1);
        ReleaseLuaThread(screen);
        lua_gc(L, LUA_GCCOLLECT, 0);
        LuaHeap::SetPoolMode(false, 0);
    };
    showScreen(0);
    const int luaKilobytes = lua_gc(L, LUA_GCCOUNT, 0);
    const int usedBytes = Memory::GetUsedBytes();
    for (int i = 1; i < 50; ++i)
        showScreen(i);
    EXPECT_LE(lua_gc(L, LUA_GCCOUNT, 0), luaKilobytes + 1);
    EXPECT_LE(Memory::GetUsedBytes(), usedBytes + 4096);
    lua_close(L);
}

TEST(LuaHeap, AlignsObjectsAsTheyNeedIt) {
    LuaHeap::Resize(64 * 1024);
    for (const int alignment : {4, 8, 16, 64}) {
        void* const object = LuaHeap::Alloc(24, alignment);
        EXPECT_EQ(reinterpret_cast<size_t>(object) % alignment, 0u) << alignment;
        LuaHeap::Free(object, 24);
    }
}

TEST(LuaHeap, KeepsAPoolForTheStatesThatUseIt) {
    const auto replacePoolUnderAState = [] {
        LuaHeap::Resize(512 * 1024);
        lua_State* const L = CreateLuaState(false);
        lua_State* const thread = NewLuaThread(L);
        void* const object = LuaHeap::Alloc(8, 4);
        const int usedBytes = Memory::GetUsedBytes();

        LuaHeap::Resize(256 * 1024);
        EXPECT_GT(Memory::GetUsedBytes(), usedBytes);
        run(thread, "own = 'kept'");
        NewLuaThread(L);
        lua_gc(L, LUA_GCCOLLECT, 0);
        EXPECT_EQ(resultOf(thread, "return own"), "kept") << "a new thread took its place";

        LuaHeap::Free(object, 8);
        lua_close(L);
    };
    replacePoolUnderAState();
    const int usedBytes = Memory::GetUsedBytes();
    replacePoolUnderAState();
    EXPECT_EQ(Memory::GetUsedBytes(), usedBytes);
}

}  // namespace
}  // namespace corvanta
