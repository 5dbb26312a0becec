#include <gtest/gtest.h>

#include "tests/support/menu_frames.h"
#include "tests/support/online_fixture.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

// As after a race whose host has left: there is no session, until Bert opens one.
TEST(OnlineMenus, WaitOnTheNextSessionUnlessThePlayerHasMovedTheCursor) {
    Start();
    Script("j4frontend.load_online()");
    OnlineFixture net;
    OnlineClient& bert = net.AddPeer("Bert");
    net.ConnectGame("Anna");
    for (const bool hasMoved : {false, true}) {
        OpenMenus("sessions", "online");
        if (hasMoved)
            Press("down up");
        net.Host(bert, protocol::raceKind);
        MenuFrames(50);
        Press("cross");
        MenuFrames(50);
        EXPECT_EQ(net.Game().InSession(), !hasMoved);
        for (OnlineClient* const client : {&net.Game(), &bert})
            net.As(*client, [] { NetworkSystem::ResetClientState(); });
        CloseMenus();
    }

    // A session that has ended no longer holds Anna's cursor.
    OpenMenus("sessions", "online");
    net.Host(bert, protocol::raceKind);
    MenuFrames(100);
    Press("down up");
    net.As(bert, [] { NetworkSystem::ResetClientState(); });
    MenuFrames(100);
    net.Host(bert, protocol::raceKind);
    MenuFrames(100);
    Press("cross");
    MenuFrames(100);
    EXPECT_TRUE(net.Game().InSession());
    for (OnlineClient* const client : {&net.Game(), &bert})
        net.As(*client, [] { NetworkSystem::ResetClientState(); });
    CloseMenus();

    // Anna moves the cursor to join a session. When she is back, it waits on the next session again.
    OpenMenus("sessions", "online");
    net.Host(bert, protocol::raceKind);
    MenuFrames(100);
    Press("down up cross");
    MenuFrames(100);
    EXPECT_TRUE(net.Game().InSession());
    net.As(bert, [] { NetworkSystem::ResetClientState(); });
    MenuFrames(100);
    Press("cross triangle");  // she was told that the session is hers now
    MenuFrames(100);
    EXPECT_FALSE(net.Game().InSession());
    net.Host(bert, protocol::raceKind);
    MenuFrames(100);
    Press("cross");
    MenuFrames(100);
    EXPECT_TRUE(net.Game().InSession());
    CloseMenus();
    Script("j4frontend.unload_online()");
}

}  // namespace
}  // namespace corvanta
