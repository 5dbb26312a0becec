#include "game/j4_frontend.h"

#include <gtest/gtest.h>

#include "core/streams/wad.h"
#include "frontend/graph/frontend_lua.h"
#include "tests/support/lua_script.h"
#include "tests/support/sample_disc.h"

namespace corvanta {
namespace {

TEST(J4Frontend, RegistersWhatScreensSee) {
    J4Frontend& frontend = *J4Frontend::self();
    frontend.registerLuaLibraries();
    EXPECT_EQ(frontend.getGameConfig(), nullptr);
    EXPECT_EQ(frontend.getNetworkConfig(), nullptr);

    LuaScript screen;
    openRegisteredLuaLibraries(screen.L);
    EXPECT_EQ(screen("game.mode_none, net.joiner, point(5).x"), "0 2 5");
    EXPECT_NE(frontend.getGameConfig(), nullptr);
    EXPECT_NE(frontend.getNetworkConfig(), nullptr);
}

TEST(J4Frontend, TakesTheExchangedArchiveAwayWithEachFrame) {
    mountSampleDisc();
    MountSpecialWad("startup.wad", "Exchanged");
    const auto file = Input::open("Exchanged:Check/stored.lub");
    ASSERT_NE(file, nullptr);
    EXPECT_FALSE(J4Frontend::self()->frame(true));
    EXPECT_EQ(Input::open("Exchanged:Check/stored.lub"), nullptr);
    char tag[4];
    EXPECT_EQ(file->read(tag, 4), 4);
    EXPECT_EQ(StringRef(tag, 4), StringRef("\x1bLua"));
}

}  // namespace
}  // namespace corvanta
