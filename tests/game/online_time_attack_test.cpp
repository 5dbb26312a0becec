// One real game of an online time attack, beside peers that do only what the test makes them do.

#include <random>

#include "core/memory/memory.h"
#include "core/text/text_field.h"
#include "game/frame_loop.h"
#include "game/online/session_status.h"
#include "modes/time_attack/online/online_time_attack.h"
#include "modes/time_attack/time_attack_net.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/online_fixture.h"
#include "ui/widgets/fe_resource_cache.h"

namespace corvanta {
namespace {

using namespace sample_game;

// Another member of the session, with his own copies of its objects.
struct AttackPeer {
    AttackPeer(OnlineFixture& fixture, StringRef name) : net(fixture), client(net.AddPeer(name)) {
        net.Join(client);
        Does([&] {
            results.SetUp(false), session.SetUp(false), master.SetUp(false), ghost.SetUp(false);
            chunks.emplace();
            handler.emplace(noGhosts, 0, false);
            id = OwnGlobalId();
        });
    }
    ~AttackPeer() {
        net.As(client, [&] { handler.reset(); });
    }

    void Does(const std::function<void()>& action) {
        net.As(client, action);
        net.Settle();
    }
    void Lock(BaseLockedAccessObject& object) {
        Does([&] { object.RequestLock(); });
    }
    template <class Body>
    void Write(LockedObject<Body>& object, const Body& body) {
        Lock(object);
        Does([&] { object.Send(body), object.ReleaseLock(); });
    }
    void AddRun(f32 time) {
        LapRecordTable table = results.body();
        table.Offer({.playerName = "Bert",
                     .time = time,
                     .communityPlayer = id,
                     .sessionStamp = session.body().GetSessionStamp()});
        Write(results, table);
    }
    void PublishGhost(const std::string& data, f32 time) {
        const u32 size = u32(data.size());
        const NetGhostRecord record{.owner = id,
                                    .runTime = time,
                                    .stamp = ghost.body().stamp + 1,
                                    .size = size,
                                    .chunkCount = NetGhostRecord::ChunksFor(size)};
        Lock(ghost);
        Does([&] { chunks->Write(record, reinterpret_cast<const u8*>(data.data())); });
        Write(ghost, record);
    }
    void Say(const auto& message) {
        Does([&] { SendPeerMessage(AllPlayersId(), message); });
    }

    OnlineFixture& net;
    OnlineClient& client;
    u32 id = noClient;
    TAResultsObject results{"TAresults"};
    TASessionStateObject session{"TASessionState"};
    TAMasterObject master{"TA_MasterObject"};
    SessionGhostObject ghost{"SessionGhostLAO"};
    std::optional<GhostChunks> chunks;
    GhostSlots noGhosts;
    std::optional<TimeAttackNetHandler> handler;
};

class OnlineAttack : public ModeFixture {
protected:
    OnlineAttack() {
        NetworkSystem::SetTimeAttackHooks({TimeAttackNET::SetupNetworkResource, TimeAttackNET::DoLeaveRace});
        net.ConnectGame("Anna", "swordfish");
    }
    ~OnlineAttack() override { DestroyCurrentGame(); }

    static TimeAttackNET& Attack() { return *TimeAttackNET::Current(); }
    static Ghost& GhostOf(u32 slot) { return *Attack().Ghosts().GetGhostSlot(slot); }
    static LapRecordTable TopTen() { return published<LapRecordTable>(topTenBlockName); }
    static std::string Names(const LapRecordTable& table) {
        std::string names;
        for (const LapRecord& run : table.Rows())
            names += run.playerName + std::string(" ");
        return names;
    }
    static std::string Visible() {
        std::string slots;
        for (u32 slot = 0; slot < 3; ++slot)
            slots += Attack().Ghosts().IsGhostVisible(slot) && GhostOf(slot).HasSamples() ? "osw"[slot] : '-';
        return slots;
    }
    // The player's own ghost as Bert's, with another time.
    static std::string BertsGhost(f32 time) {
        GhostRecording recording = GhostOf(0).Kept();
        recording.times.lap = time;
        return recording.Pack("Bert", "");
    }

    void Host(int minutes = 5) {
        g_ServerOptions.forceAIControl = true;
        ASSERT_EQ(Script("net.tatimelimit(" + std::to_string(minutes) +
                         ") game.gamemode(game.mode_net_timeattack) "
                         "j4exec.CreateSession('sample') j4exec.create_timeattacknet()"),
                  "");
        ASSERT_TRUE(HasCurrentGame());
        Play(0.2f);
    }
    bool PlayUntil(const std::function<bool()>& holds, f32 seconds) {
        for (int step = 0; f32(step) < seconds * 50 && !holds(); ++step) {
            Thread::Sleep(20);
            UpdateNetworkGame(1);
            everyStep();
        }
        return holds();
    }
    void Play(f32 seconds) {
        PlayUntil([] { return false; }, seconds);
    }
    void PlayLap() {
        ASSERT_TRUE(PlayUntil([] { return Shows("TATopTen"); }, 110));
    }
    void Answer(i32 code) {
        MessageQueue::Sender("").Post(Player().states.GetTopKey(), code);
        Play(0.5f);
    }

    OnlineFixture net;
    std::function<void()> everyStep = [] {};
    const SessionStatus hud;
};

TEST_F(OnlineAttack, ALapThatMeetsALockIsSharedAfterIt) {
    Host();
    AttackPeer bert(net, "Bert"), cleo(net, "Cleo");
    EXPECT_EQ(Menu(), "0 3 19 ");
    bert.Lock(bert.results);
    cleo.Lock(cleo.ghost);
    PlayLap();
    EXPECT_EQ(Names(TopTen()), "Anna ");

    bert.AddRun(100);
    net.Kill(cleo.client);
    Mode().Pause();
    Play(6);
    EXPECT_EQ(Names(bert.results.body()), "Anna Bert ");
    EXPECT_EQ(Names(TopTen()), "Anna Bert ");
    EXPECT_EQ(bert.ghost.body().runTime, TopTen().records[0].time);
    EXPECT_EQ(bert.master.body(), noClient);

    Mode().Resume();
    bert.Say(TABestTimeMessage{.time = 80});
    Play(2);
    EXPECT_NEAR(hud.worldBest().value_or(0), *hud.topTime(0), 1e-3f);
    EXPECT_EQ(hud.topTime(1), 100);
    EXPECT_EQ(hud.standing(), 2);
    EXPECT_NEAR(*hud.timeRemaining(), 300 - NetworkSystem::GetSessionTime(), 1);
}

TEST_F(OnlineAttack, NoRunIsShownTwiceAndASessionsGhostGoesWithItsOwner) {
    Host();
    AttackPeer bert(net, "Bert");
    PlayLap();
    Play(2);
    EXPECT_EQ(Visible(), "--w");

    bert.PublishGhost(BertsGhost(80), 80);
    Answer(1);
    EXPECT_EQ(Visible(), "osw");
    ASSERT_TRUE(PlayUntil([] { return GhostOf(1).GetGhostCarSolid(); }, 20));
    bert.PublishGhost(BertsGhost(79), 79);
    Play(0.1f);
    EXPECT_EQ(GhostOf(1).RunTime(), 79);
    EXPECT_FALSE(GhostOf(1).GetGhostCarSolid());

    net.Kill(bert.client);
    Play(0.1f);
    EXPECT_EQ(Visible(), "o-w");
}

TEST_F(OnlineAttack, OnlyTheFirstToRaceAgainEmptiesWhatIsShared) {
    Host(2);
    AttackPeer bert(net, "Bert");
    ASSERT_TRUE(PlayUntil([] { return Shows("TANetSummary"); }, 121));
    Answer(22);
    EXPECT_EQ(bert.session.body().GetSessionStamp(), 1u);
    EXPECT_NEAR(bert.session.body().GetSessionEndtime(), NetworkSystem::GetSessionTime() + 120, 1);
    EXPECT_EQ(bert.results.body().count + TopTen().count, 0u);
    EXPECT_EQ(bert.ghost.body().owner, noClient);
    EXPECT_EQ(Visible(), "--w");
    EXPECT_FALSE(hud.standing());

    // Now Bert is first, and has a lap while Anna still looks at the summary.
    ASSERT_TRUE(PlayUntil([] { return Shows("TANetSummary"); }, 121));
    TASessionInfo third = bert.session.body();
    third.SetSessionStamp(2);
    third.SetSessionEndtime(third.GetSessionEndtime() + 120);
    bert.Write(bert.results, {});
    bert.Write(bert.session, third);
    bert.AddRun(90);
    bert.PublishGhost(BertsGhost(90), 90);
    Play(1);
    EXPECT_EQ(Names(TopTen()), "Anna ");
    Answer(22);
    EXPECT_EQ(Names(TopTen()), "Bert ");
    EXPECT_EQ(GhostOf(1).RunTime(), 90);
    EXPECT_EQ(bert.session.body().GetSessionStamp(), 2u);

    ASSERT_TRUE(PlayUntil([] { return Shows("TANetSummary"); }, 121));
    Answer(24);
    EXPECT_EQ(Mode().State(), ModeState::Ended);
    DestroyCurrentGame();
    EXPECT_FALSE(NetworkSystem::InSession());
}

TEST_F(OnlineAttack, TheLapOfAPlayerWhoLeavesAtOnceIsKeptAndAJoinerFindsIt) {
    Host();
    AttackPeer bert(net, "Bert");
    ASSERT_TRUE(PlayUntil([] { return GhostOf(0).HasSamples(); }, 110));
    const f32 time = GhostOf(0).RunTime();
    DestroyCurrentGame();

    g_ServerOptions = {};
    Script("net.tatimelimit(1) j4exec.ExpandSession('') j4exec.join_timeattacknet()");
    ASSERT_TRUE(HasCurrentGame());
    EXPECT_EQ(GhostOf(2).RunTime(), time);
    EXPECT_TRUE(Mode().Options().forceAIControl);
    Play(0.1f);
    EXPECT_EQ(Names(TopTen()), "Anna ");
    EXPECT_NEAR(*hud.timeRemaining(), 300 - NetworkSystem::GetSessionTime(), 1);
}

TEST_F(OnlineAttack, AStrangerNeitherEndsTheSessionNorWipesTheTopTen) {
    Host();
    AttackPeer bert(net, "Bert");
    PlayLap();
    LapRecordTable impossible;
    for (int i = 0; i < 10; ++i)
        impossible.Offer({.playerName = "Bert", .time = 0.001f, .communityPlayer = bert.id});
    const f32 end = bert.session.body().GetSessionEndtime();
    TASessionInfo over = bert.session.body();
    over.SetSessionEndtime(over.GetSessionStartTime());
    bert.Write(bert.session, over);
    bert.Write(bert.results, LapRecordTable());
    Play(1);
    EXPECT_EQ(Names(TopTen()), "Anna ");
    EXPECT_EQ(Names(bert.results.body()), "Anna ");
    EXPECT_EQ(bert.session.body().GetSessionEndtime(), end);
    bert.Write(bert.results, impossible);
    Play(1);
    EXPECT_EQ(Names(TopTen()), "Anna ");
    EXPECT_FALSE(bert.client.IsConnected());
    EXPECT_FALSE(Shows("TANetSummary"));
    EXPECT_NEAR(*hud.timeRemaining(), 300 - NetworkSystem::GetSessionTime(), 1);
}

TEST_F(OnlineAttack, ALockThatIsNeverGivenBackIsTakenFromItsGame) {
    Host(1);
    AttackPeer bert(net, "Bert");
    bert.Lock(bert.session);
    ASSERT_TRUE(PlayUntil([] { return Shows("TANetSummary"); }, 61));
    Answer(22);
    EXPECT_TRUE(PlayUntil([&] { return !bert.client.IsConnected(); }, 20));
    Play(1);
    EXPECT_NEAR(hud.timeRemaining().value_or(0), 60, 2);
}

TEST_F(OnlineAttack, ALostServerEndsTheGame) {
    Host();
    net.StopServer();
    Play(0.1f);
    EXPECT_EQ(Mode().State(), ModeState::ConnectionLost);
}

TEST_F(OnlineAttack, AStarterWithoutASessionOrAHostMakesNoGame) {
    Script("j4exec.create_timeattacknet() j4exec.join_timeattacknet()");
    EXPECT_FALSE(HasCurrentGame());
    EXPECT_TRUE(printed([] {
                    TimeAttackNET(g_ServerOptions, {.network = 1}, {});
                }).find("Time Attack Network: ") != std::string::npos);

    net.Host(net.AddPeer("Bert"), protocol::timeAttackKind, g_ServerOptions.track.value);
    Script("j4exec.ExpandSession('') j4exec.join_timeattacknet()");
    EXPECT_FALSE(HasCurrentGame());
    EXPECT_FALSE(NetworkSystem::InSession());
}

TEST_F(OnlineAttack, NoPlayerReplacesOrDropsTheWorldsGhost) {
    Host();
    AttackPeer bert(net, "Bert");
    PlayLap();
    Play(2);
    const std::string forged = std::string(sizeof(GhostInfo), 0) + BertsGhost(70);
    bert.Does([&] { NetworkSystem::SendGhostData(AllPlayersId(), forged.data(), u32(forged.size())); });
    EXPECT_EQ(GhostOf(2).RunTime(), GhostOf(0).RunTime());
    bert.Say(TAWordMessage{TAMessage::DropGhost, 0});
    EXPECT_EQ(Visible(), "--w");
}

TEST_F(OnlineAttack, AGhostIsStreamedToAPlayerWhoWantsItAndLaterToOneWhoIsBusy) {
    Host();
    AttackPeer bert(net, "Bert");
    PlayLap();
    Play(2);
    bert.PublishGhost(BertsGhost(80), 80);  // the session's slot is Bert's now
    Play(0.1f);
    everyStep = [&] { bert.Does([&] { bert.handler->PumpGhostStreams(); }); };
    const auto send = [&](const std::string& data, f32 time) {
        LapTimes times = GhostOf(0).Kept().times;
        times.lap = time;
        bert.Say(TAGhostComingMessage{});
        bert.Does([&] { bert.handler->AddStream(std::make_unique<GhostStreamSender>(data, times)); });
        return PlayUntil([&] { return bert.handler->StreamCount() == 0; }, 3);
    };
    EXPECT_TRUE(send(BertsGhost(70), 70));
    EXPECT_EQ(GhostOf(1).RunTime(), 70);
    EXPECT_TRUE(send(BertsGhost(71), 70)) << "he has one with these times";
    EXPECT_EQ(GhostOf(1).RunTime(), 70);
    EXPECT_NE(printed([&] { send("one packet", 72); }).find("the ghost is refused"), std::string::npos);

    for (u32 number = 100; number < 106; ++number)  // they stall, and are given up after 15 s
        bert.Say(TAStreamOffer{.stream = {bert.id, number}, .size = 500});
    EXPECT_FALSE(send(BertsGhost(73), 73));
    EXPECT_TRUE(PlayUntil([] { return GhostOf(1).RunTime() == 73; }, 22));

    bert.Say(TAWordMessage{TAMessage::DropGhost, 0});
    EXPECT_FALSE(GhostOf(1).HasSamples());
}

TEST_F(OnlineAttack, NonsenseInEveryStateCostsNoMoreThanTheGame) {
    Host(2);
    AttackPeer bert(net, "Bert");
    std::mt19937 random(7);
    const auto mutate = [&](auto& record) {
        const u32 words[] = {0,       1,          8,          9,          15,  400,          20'481,
                             bert.id, 0x7FC00000, 0x7F800000, 0x42A00000, ~0u, u32(random())};
        for (u32 i = random() % 3; i < 3; ++i)
            std::memcpy(reinterpret_cast<char*>(&record) + random() % (sizeof record / 4) * 4,
                        &words[random() % std::size(words)], 4);
    };
    const auto spoil = [&](auto& object) {
        auto body = object.body();
        mutate(body);
        bert.Write(object, body);
    };
    const auto talkNonsense = [&] {
        constexpr u32 lengths[] = {4, 8, 16, 20, 24, 40, 72};
        std::array<u32, 18> words{u32(random() % 19), bert.id, u32(random() % 4), 500};
        if (random() % 2)
            mutate(words);
        bert.Does([&] {
            const auto send = random() % 20 ? NetworkSystem::SendMessage : NetworkSystem::SendGhostData;
            send(AllPlayersId(), words.data(),
                 std::max(lengths[random() % std::size(lengths)],
                          send == NetworkSystem::SendGhostData ? 12u : 0));
        });
    };

    // A lap is driven and shared through messages that make no sense.
    everyStep = talkNonsense;
    printed([&] { PlayUntil([] { return Shows("TATopTen"); }, 110), Play(1); });
    EXPECT_EQ(Names(bert.results.body()), "Anna ");

    const std::string data = BertsGhost(60);
    everyStep = [&] {
        talkNonsense();
        if (random() % 10 == 0)
            spoil(bert.results), spoil(bert.master), spoil(bert.ghost);
        if (random() % 100 == 0) {
            std::string damaged = data;
            damaged[random() % damaged.size()] = char(random());
            bert.AddRun(60);
            bert.PublishGhost(damaged, 60);
            spoil(bert.session);
        }
    };
    printed([&] {
        for (int round = 0; round < 20; ++round) {
            Answer(22);
            Play(round % 5 ? 2 : 12);
            Frames(1);
            for (const LapRecordTable table = TopTen(); const LapRecord& run : table.Rows())
                ASSERT_TRUE(std::isfinite(run.time) && !run.Name().empty());
        }
    });
    EXPECT_EQ(Mode().State(), ModeState::Running);
}

TEST_F(OnlineAttack, TenSessionsLeaveTheMemoryOfTwo) {
    int afterSecond = 0;
    for (int session = 1; session <= 10; ++session) {
        Host();
        DestroyCurrentGame();
        freeRetiredTextures();  // as the menus' next frame does
        afterSecond = session == 2 ? Memory::GetUsedBytes() : afterSecond;
    }
    // A block may carry 16 bytes that were too few for another one. A leak in each session would have left
    // eight blocks by now.
    constexpr int leastBlock = 32;
    EXPECT_LT(std::abs(Memory::GetUsedBytes() - afterSecond), 8 * leastBlock);
}

}  // namespace
}  // namespace corvanta
