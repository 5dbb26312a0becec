// A career is saved, and nothing of it is lost by turning back.

#include <gtest/gtest.h>

#include "core/lua/lua_host.h"
#include "frontend/graph/frontend_lua.h"
#include "game/j4_frontend.h"
#include "tests/support/console.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

class SavingACareer : public ::testing::Test {
protected:
    void SetUp() override {
        Start();
        ASSERT_TRUE(MakeProfile("Anna"));
    }
    void TearDown() override { Close(); }

    static void Open(const std::string& node) { OpenMenus(node, node == "main" ? "main" : "career"); }
    static void Close() {
        J4Frontend::self()->remove("career");
        CloseMenus();
    }
    static bool IsOpen() { return MenuFrames(1); }

    // The slots that are in use: "1 3 ".
    static std::string Slots() {
        lua_State* const L = frontendLuaState();
        luaL_dostring(L, R"(local slots = ""
            for slot, pair in ipairs(memCardMgr.GetLoadedProfileSaveSlotNames(memCardMgr.Scareer)) do
                if pair[2] ~= "" then slots = slots .. slot .. " " end
            end
            return slots)");
        const std::string slots = lua_tostring(L, -1);
        lua_pop(L, 1);
        return slots;
    }
};

TEST_F(SavingACareer, GoesOnInItsSlotAndTurningBackLosesNothing) {
    Console console;
    Open("start");
    Press("cross cross");                  // a new career
    PressSlowly("up up cross");            // "Save"
    PressSlowly("down down cross cross");  // in the third slot
    EXPECT_EQ(Slots(), "3 ");
    PressSlowly("triangle");
    EXPECT_FALSE(IsOpen()) << "nothing is to be asked";

    Open("hub");
    Press("down down down cross triangle");  // a look at the calendar
    PressSlowly("triangle");
    EXPECT_FALSE(IsOpen()) << "nothing has changed";

    const std::string readingAMessage = "cross triangle", anotherDay = "down cross";
    for (const std::string& change : {readingAMessage, anotherDay}) {
        Open("hub");
        Press(change);
        PressSlowly("triangle triangle");        // "Save before you leave?"
        PressSlowly("triangle cross triangle");  // "Save before you leave?", and the list of slots
        ASSERT_TRUE(IsOpen());
        PressSlowly("triangle cross cross cross cross");  // into the career's own slot
        EXPECT_FALSE(IsOpen());
        EXPECT_EQ(Slots(), "3 ");
    }

    Open("hub");
    Press(anotherDay);
    PressSlowly("triangle down cross");  // without saving
    EXPECT_FALSE(IsOpen());
    Close();
    Open("main");
    Press("up up up up up cross");  // from "Career" to "Quit"
    EXPECT_TRUE(IsOpen()) << "the program asks before it ends";
    PressSlowly("down cross");
    EXPECT_FALSE(IsOpen());
}

}  // namespace
}  // namespace corvanta
