#include "game/online/lua_community.h"
#include "tests/support/lua_script.h"
#include "tests/support/online_fixture.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

TEST(CommunityObject, ShowsTheServerWithoutWaitingAndNothingOnceTheModuleHasGone) {
    sample_game::Start();
    LuaScript script;
    LuaCommunity::open(script.L);
    std::optional<OnlineFixture> net(std::in_place);
    const auto settled = [&](const char* call, const char* question) {
        script(call);
        net->Settle();
        return script(question);
    };

    OnlineClient& bert = net->AddPeer("Bert", "swordfish");
    net->Host(bert, protocol::timeAttackKind, 2);
    bert.community.PostLapTime(84'500);
    bert.community.PostRaceState("12.0;\a");
    NetworkSystem::SetClientName("Anna");

    EXPECT_EQ(script("community.connect() return community.status()"), "busy");
    EXPECT_EQ(settled("", "community.status(), community.sessions(), (community.besttimes(3))"),
              "online nil nil");
    EXPECT_EQ(settled("",
                      "local s = community.sessions()[1] "
                      "return s.name, s.kind, s.track, s.members, s.places, s.open, s.racestate"),
              "sample 20 3 1 20 true 12.0; ");
    EXPECT_EQ(script("local best = community.besttimes(3) return #best, best[1].name, best[1].time"),
              "1 Bert 84.5");
    EXPECT_EQ(settled("community.join('sample')",
                      "local own, other = unpack(community.players()) "
                      "return own.name, own.own, own.master, other.name, other.master"),
              "Anna true false Bert true");
    EXPECT_EQ(sample_game::Script("assert(game.gamemode() == 20 and game.track() == 3)"), "");
    bert.community.SetRacingState();
    EXPECT_EQ(settled("", "community.status()"), "started");
    EXPECT_EQ(settled("community.leave()", "community.status(), #community.players()"), "online 0");
    net->StopServer();
    EXPECT_EQ(settled("", "community.status()"), "lost");
    EXPECT_EQ(settled("community.connect('', false)", "community.status()"), "offline no server");

    net.reset();
    EXPECT_EQ(
        script("for _, name in ipairs { 'update', 'connect', 'disconnect', 'leave', 'status', 'sessions', "
               "'create', 'join', 'players', 'besttimes', 'netstate' } do "
               "assert(community[name]('1') == nil, name) end"),
        "");
}

TEST(CommunityObject, SendsAServersPasswordToThatServerAlone) {
    sample_game::Start();
    LuaScript script;
    LuaCommunity::open(script.L);
    OnlineFixture net({.password = "sesame"});
    GAS_password = "sesame";  // of the settings, which name no server but this machine
    const std::pair<const char*, const char*> cases[] = {
        {"community.connect('')", "online"},
        {"community.connect('elsewhere')", "offline server password"},
        {"community.connect('elsewhere', false, true, 'sesame')", "online"}};
    for (const auto& [call, status] : cases) {
        script(call);
        net.Settle();
        EXPECT_EQ(script("community.status()"), status) << call;
    }
}

}  // namespace
}  // namespace corvanta
