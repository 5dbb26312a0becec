#include <gtest/gtest.h>

#include <cstring>
#include <limits>
#include <random>

#include "core/time.h"
#include "online/basic_object_wrapper.h"
#include "online/locked_object.h"
#include "platform/modules.h"
#include "tests/support/console.h"
#include "tests/support/online_fixture.h"

namespace corvanta {
namespace {

using Net = NetworkSystem;

// Writes down what it hears.
struct Diary : Net::NetworkEventHandler {
    void OnClientLeft(u32 client) override {
        text += std::string(g_Clients[client].name.text) +
                (Net::GetMasterClientId() == client ? " left as master;" : " left;");
    }
    void OnMessage(u32 sender, const void* data, u32 size) override {
        text += std::string(g_Clients[sender].name.text) + " said " +
                std::to_string(*static_cast<const u32*>(data)) + "/" + std::to_string(size) + ";";
    }
    void OnGhostData(u32, const void*, u32 size) override { text += "ghost " + std::to_string(size) + ";"; }
    void OnConnectionLost() override { text += "lost;"; }

    std::string text;
};

std::vector<u8> serverPacket(const protocol::ToGame& message) {
    protocol::PacketWriter packet;
    packet.add(message);
    return {packet.bytes().begin(), packet.bytes().end()};
}

u32 idOf(const OnlineClient& client) { return client.roster[0].globalId; }

// The game, Anna, has joined the session of Bert.
struct ModuleInSession : testing::Test {
    ModuleInSession() {
        net.Host(bert, protocol::timeAttackKind);
        net.ConnectGame("Anna", "swordfish");
        net.Join(net.Game());
        Net::SetNetHandler(&diary);
    }

    Diary diary;
    OnlineFixture net;
    OnlineClient& bert = net.AddPeer("Bert");
};

TEST(Module, IsLinkedByItsNameAndOnlyOnce) {
    using platform::modules::link;
    for (const std::string_view other : {"", "online", "module", "module onlin", "module online2",
                                         "\x7F"
                                         "ELF"}) {
        Console console;
        EXPECT_FALSE(link(other.data(), u32(other.size()))) << other;
        EXPECT_EQ(std::ranges::count(console.text(), '\n'), 1) << other;
    }
    EXPECT_TRUE(link(nullptr, 0));
    EXPECT_EQ(Net::InitialiseGASInterface(), 0);

    const std::string_view file = "module online\r\nmore";
    ASSERT_TRUE(link(file.data(), u32(file.size())));
    EXPECT_FALSE(link(file.data(), u32(file.size())));
    EXPECT_EQ(Net::InitialiseGASInterface(), 1);
    EXPECT_TRUE(platform::modules::unlink(file.data()));

    EXPECT_EQ(g_pCommunityThread, nullptr);
    EXPECT_FALSE(Net::ConnectGAS("", 0, ""));
    EXPECT_EQ(Net::CreateSession(0, "sample"), 0);
    EXPECT_FALSE(PublishGASStream(nullptr, 4).IsValid());
    EXPECT_FALSE(LockedObject<u32>("object").SetUp(true));
}

TEST(Module, EachRefusalIsOneLineWithinTenSecondsAndTheNextTryWorks) {
    OnlineFixture net({.password = "sesame"});
    const auto says = [](const char* line, const auto& attempt) {
        Console console;
        const f32 start = Seconds();
        attempt();
        EXPECT_EQ(console.text(), line);
        EXPECT_LE(Seconds() - start, 10) << line;
    };
    Net::SetClientName("Anna");
    says("online: refused: server password\n", [] { EXPECT_FALSE(Net::ConnectGAS("", 0, "barley")); });
    says("online: connected as Anna\n", [] { EXPECT_TRUE(Net::ConnectGAS("", 0, "sesame")); });
    says("online: refused: no session\n", [] { EXPECT_EQ(Net::ExpandSession(0, "sample"), 0); });

    OnlineClient& bert = net.AddPeer("Bert");
    bert.Connect("", 0, {.serverPassword = "sesame", .guestName = "Bert"});
    net.Settle();
    net.Host(bert, protocol::raceKind);
    net.As(bert, [] { PublishGASObject("", 1, "ServerOptions"); });
    says("online: refused: closed\n", [] { EXPECT_EQ(Net::ExpandSession(0, "sample"), 0); });
    says("online: in session mine\n", [] { EXPECT_EQ(Net::CreateSession(0, "mine"), protocol::raceKind); });

    Net::DisconnectGAS();
    net.StopServer();
    net.Settle();
    says("online: refused: no server\n", [] { EXPECT_FALSE(Net::ConnectGAS("", 0, "sesame")); });
}

TEST(Module, AnAccountIsKnownByItsPasswordWhichAnotherServerCannotUse) {
    OnlineFixture net;
    const auto logsOn = [&](StringRef name, StringRef password) {
        Console console;
        net.ConnectGame(name, password);
        return net.Game().IsConnected();
    };
    EXPECT_TRUE(logsOn("Anna", "swordfish"));
    EXPECT_TRUE(logsOn("ANNA", "swordfish"));
    for (const char* wrong : {"Swordfish", "short", "longer than an account's password is"})
        EXPECT_FALSE(logsOn("Anna", wrong)) << wrong;

    std::array<u8, platform::net::identityBytes> link = {1}, later = link, elsewhere = {2};
    later.back() = 1;
    const protocol::AccountProof proof = protocol::proveAccount("Anna", "swordfish", link);
    EXPECT_TRUE(protocol::isProved(proof, link));
    EXPECT_FALSE(protocol::isProved(proof, later));
    EXPECT_EQ(protocol::proveAccount("Anna", "swordfish", later).key, proof.key);
    EXPECT_NE(protocol::proveAccount("Anna", "swordfish", elsewhere).key, proof.key);
}

TEST(Module, AJoinerWaitsForTheSessionAndATimeAttackIsToldOfBothEnds) {
    OnlineFixture net;
    OnlineClient& bert = net.AddPeer("Bert");
    net.ConnectGame("Anna");
    static std::string calls;
    Net::SetTimeAttackHooks(
        {[](bool creator) { calls += creator ? "creator;" : "joiner;"; }, [] { calls += "left;"; }});
    net.whenGamePumps = [&] {
        if (Seconds() > 3 && bert.GetStage() == OnlineClient::Stage::Online)
            bert.Create(
                {.name = "late", .kind = protocol::timeAttackKind, .frameRate = online_module::FrameRate()});
    };
    EXPECT_EQ(Net::ExpandSession(0, ""), protocol::timeAttackKind);
    g_TAOptionsBOW = std::make_unique<BasicObjectWrapper>("TAOptions", 1, false, 4);

    net.Kill(net.Game());
    net.Settle();
    EXPECT_EQ(calls, "joiner;") << "a running mode keeps its objects";
    Net::ResetClientState();
    EXPECT_EQ(calls, "joiner;left;");
    EXPECT_FALSE(g_TAOptionsBOW);
}

TEST(Module, AnEntryThatIsCancelledLeavesNoMemberBehind) {
    OnlineFixture net;
    OnlineClient& bert = net.AddPeer("Bert");
    net.Host(bert, protocol::raceKind);
    net.ConnectGame("Anna");
    online_module::BeginJoining("sample");
    Net::ResetClientState();
    online_module::BeginCreating("mine");
    net.Settle();
    EXPECT_EQ(net.Game().GetSession().setup.name, "mine");
    EXPECT_EQ(Net::GetNumberOfClients(), 1);
    EXPECT_EQ(bert.roster.Count(), 1);
}

TEST(Module, TheSessionTimeFollowsTheQuickestPingAndNeverGoesBack) {
    SessionTime time;  // in truth the session is 500 ahead
    time.Begin(1000, 1460);
    time.AddPing(2000, 2020, 2510);
    EXPECT_EQ(time.At(2020), 2520u);
    for (u64 sent = 3000; sent < 10'000; sent += 1000)
        time.AddPing(sent, sent + 300, sent + 510);  // the answers are held up
    EXPECT_EQ(time.At(10'290), 10'790u);
    time.AddPing(10'000, 10'300, 10'510);
    EXPECT_EQ(time.At(10'300), 10'790u);
    EXPECT_EQ(time.At(11'000), 11'360u);
}

TEST_F(ModuleInSession, MembersHaveTwoIdsAndMessagesNameTheirSender) {
    OnlineClient& cleo = net.AddPeer("Cleo");
    net.Join(cleo);
    EXPECT_EQ(Net::GetNumberOfClients(), 3);
    EXPECT_EQ(Net::GlobalClientId2ClientId(idOf(cleo)), 3u);
    EXPECT_EQ(Net::ClientId2GlobalClientId(2), idOf(bert));
    EXPECT_TRUE(Net::ClientIsValid(3) && Net::ClientIsValid(idOf(cleo)) && Net::ClientIsValid(0));
    for (const u32 nobody : {1u, 4u, 21u, 12345u, noClient, 0xFFFFFFFFu})
        EXPECT_FALSE(Net::ClientIsValid(nobody)) << nobody;

    const u32 words[3] = {5};
    net.As(bert, [&] {
        Net::SendMessage(Net::ClientGroup2GlobalClientId(Net::AllPlayers), words, 8);
        Net::SendTinyMessage(idOf(cleo), 6);
        Net::SendMessage(Net::AllPlayers, words, 3);
        Net::SendGhostData(Net::AllPlayers, words, 11);
        Net::SendGhostData(Net::AllPlayers, words, 12);
        Net::LobbySendStatusMessage(Net::AllPlayers, Net::InGame, idOf(cleo));
    });
    net.As(cleo, [&] { Net::SendTinyMessage(idOf(net.Game()), 7); });
    net.Pass(2);
    EXPECT_EQ(diary.text, "Bert said 5/8;ghost 12;Cleo said 7/4;");
    EXPECT_EQ(g_Clients[2].status, Net::InGame);
    EXPECT_EQ(g_Clients[3].status, 0);
    EXPECT_NEAR(Net::GetSessionTime(), 2, 0.01);
    EXPECT_NEAR(cleo.SessionSeconds(), 2, 0.01);
}

TEST_F(ModuleInSession, OthersNeitherFloodTheConsoleNorWriteCommandsIntoIt) {
    OnlineClient& mallory = net.AddPeer(
        "Mal\x9B"
        "2Jlory\x85");
    const u64 start = platform::net::realMicroseconds();
    Console console;
    for (int i = 0; i < 100; i++) {
        net.Join(mallory);
        EXPECT_STREQ(g_Clients[3].name.text, "Mal 2Jlory");
        mallory.Leave();
        net.Settle();
    }
    const u64 seconds = (platform::net::realMicroseconds() - start) / 1'000'000 + 1;
    const std::string text = console.text();
    EXPECT_NE(text.find("online: Mal 2Jlory joined"), text.npos);
    EXPECT_LE(u64(std::ranges::count(text, '\n')),
              100 + 10 * seconds);  // Mallory says that he is in the session
}

TEST_F(ModuleInSession, AMasterWhoLeavesAStartedSessionIsReplacedOnlyOnRequest) {
    net.As(bert, [] { g_pCommunityThread->SetRacingState(); });
    net.Kill(bert);
    net.Settle();
    EXPECT_EQ(diary.text, "Bert left as master;");
    EXPECT_EQ(Net::GetMasterClientId(), noClient);
    EXPECT_FALSE(Net::SetMasterClientId(0));
    Net::SetAsMaster();
    net.Settle();
    EXPECT_TRUE(Net::IsMaster());
    EXPECT_FALSE(Net::IsCreator());
}

TEST_F(ModuleInSession, BeforeTheStartOneOfTheOthersBecomesTheHost) {
    OnlineClient& cleo = net.AddPeer("Cleo");
    net.Join(cleo);
    bert.Leave();
    net.Settle();
    EXPECT_NE(Net::IsMaster(), cleo.IsMaster());
    EXPECT_EQ(Net::IsCreator(), Net::IsMaster());
    EXPECT_EQ(cleo.GetSession().created, cleo.IsMaster());
}

TEST_F(ModuleInSession, BuffersGetContentsOfTheirOwnSizeUntilTheyAreForgotten) {
    const HString name = StringRef("value").hash();
    u32 once = 0, always = 0;
    u16 tooSmall = 0;
    RequestGASObject(&once, sizeof once, name);
    SubscribeGASObject(&always, sizeof always, name);
    const f32 start = Seconds();
    EXPECT_FALSE(Net::WaitForObjectDelivery(true));
    EXPECT_NEAR(Seconds() - start, Net::waitLimit, 0.1);

    const auto write = [&](u32 value) {
        net.As(bert, [&] { GASObjectSendWithPayload(GASObjectId(name), &value, sizeof value); });
        net.Settle();
    };
    net.As(bert, [] { PublishGASObject("\1\0\0", 4, "value"); });
    EXPECT_TRUE(Net::WaitForObjectDelivery(true));
    write(2);
    RequestGASObject(&tooSmall, sizeof tooSmall, name);
    EXPECT_FALSE(Net::WaitForObjectDelivery(true));
    ForgetGASBuffer(&always);
    write(3);
    EXPECT_EQ(std::tuple(once, always, tooSmall), std::tuple(1, 2, 0));

    PublishGASObject(&once, sizeof once, "a joiner's");
    EXPECT_FALSE(Net::WaitForObjectCreation(true));
}

TEST_F(ModuleInSession, ALockGoesRoundAndARefusedOneIsAskedForAfterFiveSeconds) {
    u32 mirror = 0;
    LockedObject<u32> his("table", 10), hers(
                                            "table", 0, [](u32&body) { return body < 100; }, &mirror);
    net.As(bert, [&] { EXPECT_TRUE(his.SetUp(true)); });
    ASSERT_TRUE(hers.SetUp(false));
    EXPECT_EQ(mirror, 10u);
    hers.updated = false;

    net.As(bert, [&] { EXPECT_FALSE(his.AcquireLock()); });
    EXPECT_FALSE(hers.AcquireLock());
    EXPECT_EQ(hers.GetLockState(), BaseLockedAccessObject::LockState::Asked);
    net.Settle();
    his.Send(100);
    net.Settle();
    EXPECT_FALSE(hers.updated) << "its check refuses that";
    his.Send(11);
    EXPECT_FALSE(his.ReleaseWhenConfirmed());
    net.Settle();
    EXPECT_TRUE(his.ReleaseWhenConfirmed());
    EXPECT_TRUE(hers.updated && mirror == 11);

    const f32 refusedAt = Seconds();
    ASSERT_TRUE(Net::WaitUntil([&] { return hers.AcquireLock(); }));
    EXPECT_NEAR(Seconds() - refusedAt, 5, 0.1);
    hers.Send(12);
    net.Kill(bert);
    net.Settle();
    EXPECT_EQ(his.body(), 11u);
    EXPECT_FALSE(his.IsReady());
    EXPECT_TRUE(Net::WaitUntil([&] { return hers.ReleaseWhenConfirmed(); }));
}

TEST_F(ModuleInSession, AnObjectThatNeverComesSpoilsTheResources) {
    LockedObject<u32> missing("missing"), next("next");
    EXPECT_FALSE(missing.SetUp(false));
    EXPECT_EQ(Net::GetNetResourceStatus(), 0);
    const f32 start = Seconds();
    EXPECT_FALSE(next.SetUp(false));
    EXPECT_EQ(Seconds(), start);
}

TEST_F(ModuleInSession, AGhostChunkIsWrittenWithItsMarksByTheHolderOfTheGhostsLock) {
    constexpr u32 size = 1200;
    LockedObject<u32> hisGhost("SessionGhostLAO"), herGhost("SessionGhostLAO");
    std::optional<BasicObjectWrapper> his;
    net.As(bert, [&] {
        hisGhost.SetUp(true);
        his.emplace("0GhostBits", 1, true, size);
    });
    BasicObjectWrapper hers("0GhostBits", 1, false, size);
    herGhost.SetUp(false);
    ASSERT_TRUE(his->IsReady() && hers.IsReady());

    const std::vector<u8> chunk(size, 0xAB);
    hers.SetStamp(7);
    hers.SetClientId(idOf(net.Game()));
    hers.UpdateObject(chunk.data(), size);
    net.Settle();
    EXPECT_FALSE(his->HasBeenAltered());

    Net::WaitUntil([&] { return herGhost.AcquireLock(); });
    hers.UpdateObject(chunk.data(), size);
    net.Settle();
    std::vector<u8> received(size);
    his->GetLatest(received.data());
    EXPECT_TRUE(his->HasBeenAltered());
    EXPECT_EQ(received, chunk);
    EXPECT_EQ(std::pair(his->GetStamp(), his->GetClientId()), std::pair(7u, idOf(net.Game())));
}

TEST_F(ModuleInSession, ACarStreamKeepsTheNewestRecordAndAGhostStreamEveryPacket) {
    object_id_t car, ghost;
    net.As(bert, [&] {
        car = PublishGASStream(nullptr, 4);
        ghost = PublishGASStream(nullptr, 4, StreamKind::Reliable);
    });
    char record[5] = {}, packet[4];
    u32 bytes = 0;
    SubscribeGASStream(car, record, 4);
    SubscribeGASStream(ghost, packet, 4, &bytes);
    net.Settle();
    net.As(bert, [&] {
        for (const std::string_view text : {"abcd", "efgh", "i"}) {
            GASObjectSendWithPayload(car, text.data(), u32(text.size()));
            GASObjectSendWithPayload(ghost, text.data(), u32(text.size()));
        }
    });
    std::string whole;
    for (int step = 0; step < 4; step++) {
        net.Pass(0.1f);
        whole.append(packet, std::exchange(bytes, 0));
    }
    EXPECT_STREQ(record, "efgh");
    EXPECT_EQ(whole, "abcdefghi");
}

TEST_F(ModuleInSession, ABestTimeComesBackToAllWithItsGhostButNotAGuests) {
    f32 best = 0;
    i32 fetched = 0, result = -1;
    const auto post = [&](CommunityThread& community, const char* ghost, u32 milliseconds) {
        community.PostGhost(ghost, u32(std::strlen(ghost)), &result);
        community.PostLapTime(milliseconds);
        EXPECT_FALSE(community.isUploaded() || community.isTimeUploaded());
        net.Settle();
        EXPECT_TRUE(community.isUploaded() && community.isTimeUploaded());
        bert.community.FetchWorldsFastest(&best, &(fetched = 0));
        net.Settle();
        EXPECT_EQ(fetched, 1);
    };
    post(bert.community, "his", 80'000);
    EXPECT_EQ(std::pair(best, result), std::pair(std::numeric_limits<f32>::max(), 0));
    post(*g_pCommunityThread, "hers", 84'512);
    EXPECT_EQ(std::pair(best, result), std::pair(84.512f, 1));

    std::string ghost(CommunityThread::maxGhostBytes, 0);
    u32 size = 0;
    bool done = false;
    bert.community.DownloadWorldGhostCarData(ghost.data(), &size, &done);
    net.Settle();
    EXPECT_TRUE(done);
    EXPECT_EQ(ghost.substr(0, size), "hers");

    g_pCommunityThread->DownloadWorldGhostCarData(ghost.data(), &size, &done);
    Net::ResetClientState();
    net.Join(net.Game());
    EXPECT_FALSE(done) << "it was cancelled";
}

TEST_F(ModuleInSession, ALostConnectionEndsAWaitAtOnceAndSaysHow) {
    net.whenGamePumps = [&] { Seconds() > 1 ? net.Kill(net.Game()) : void(); };
    EXPECT_FALSE(Net::WaitUntil([] { return false; }));
    EXPECT_LT(Seconds(), 1.1);
    EXPECT_EQ(Net::GetConnectionStatus(), Net::C_Failed);
    EXPECT_EQ(diary.text, "lost;");

    net.whenGamePumps = nullptr;
    net.ConnectGame("Anna");
    net.StopServer();
    net.Settle();
    EXPECT_EQ(Net::GetConnectionStatus(), Net::C_Disconnected);
}

TEST_F(ModuleInSession, AServerThatTalksNonsenseIsLeft) {
    using namespace protocol;
    const struct {
        const char* name;
        std::vector<u8> packet;
    } cases[] = {
        {"no such message", {0xEE}},
        {"a message cut short", {serverPacket(MemberLeft{})[0], 1}},
        {"a second logon", serverPacket(LoggedOn{{300, "Eve"}})},
        {"a session that nobody asked for", serverPacket(Entered{})},
        {"a member with a local id", serverPacket(MemberJoined{{2, "Eve"}})},
        {"a member twice", serverPacket(MemberJoined{{u16(idOf(bert)), "Eve"}})},
        {"an answer from the future", serverPacket(Pong{~u64(0)})},
    };
    for (const auto& nonsense : cases) {
        net.ConnectGame("Anna");
        net.Join(net.Game());
        ASSERT_TRUE(Net::InSession());
        net.Deliver(net.Game(), nonsense.packet);
        net.Settle();
        EXPECT_EQ(Net::GetConnectionStatus(), Net::C_Disconnected) << nonsense.name;
    }
}

// The game goes through all its states again and again while a share of its packets is changed or made up.
// The sanitizers watch its buffers, and the session goes on for two good peers.
TEST(Module, SurvivesMutatedAndRandomMessagesInEveryState) {
    OnlineFixture net;
    OnlineClient &bert = net.AddPeer("Bert"), &cleo = net.AddPeer("Cleo");
    net.Host(bert, protocol::timeAttackKind);
    net.Join(cleo);
    LockedObject<u32> table("table");
    object_id_t stream;
    net.As(bert, [&] {
        table.SetUp(true);
        PublishGASObject("123456789012", 12, "wrapped");
        stream = PublishGASStream(nullptr, 4, StreamKind::Reliable);
    });

    std::mt19937 random(27);
    std::vector<std::vector<u8>> heard;
    net.onPacketToGame = [&](std::vector<u8>& packet) {
        heard.push_back(packet);
        switch (random() % 24) {
            case 0:
                packet[random() % packet.size()] = u8(random());
                break;
            case 1:
                packet[random() % packet.size()] ^= u8(1 << random() % 8);
                break;
            case 2:
                packet = heard[random() % heard.size()];
                break;
            case 3:
                packet.resize(random() % 64);
                break;
            case 4:
                std::ranges::generate(packet, [&] { return u8(random()); });
        }
    };

    const Console quiet;
    int whole = 0, broken = 0;
    for (int round = 0; round < 1500; round++) {
        Diary diary;
        const auto ghost = std::make_unique<u8[]>(CommunityThread::maxGhostBytes);
        u32 record = 0, bytes = 0, size = 0;
        f32 best;
        i32 word;
        bool done;
        net.ConnectGame("Anna");
        net.Game().Sessions();
        net.Game().BestTimes(0, 50);
        net.Join(net.Game());
        Net::SetNetHandler(&diary);
        LockedObject<u32> hers("table");
        const BasicObjectWrapper wrapper("wrapped", 1, false, 4);
        if (hers.SetUp(false))
            hers.RequestLock();
        SubscribeGASStream(stream, &record, sizeof record, round % 2 ? &bytes : nullptr);
        g_pCommunityThread->FetchWorldsFastest(&best, &word);
        g_pCommunityThread->PostGhost("ghost", 5, &word);
        g_pCommunityThread->DownloadWorldGhostCarData(ghost.get(), &size, &done);
        net.Settle();
        net.As(bert, [&] {
            Net::SendTinyMessage(Net::AllPlayers, 1);
            GASObjectSendWithPayload(stream, "abcd", 4);
        });
        net.Pass(0.04f);

        ASSERT_LE(Net::GetNumberOfClients(), 20);
        ASSERT_TRUE(bytes <= sizeof record && size <= CommunityThread::maxGhostBytes);
        ASSERT_TRUE(Net::GetMasterClientId() == noClient || Net::ClientIsValid(Net::GetMasterClientId()));
        (Net::InSession() ? whole : broken)++;
        Net::DisconnectGAS();
    }
    net.Settle();
    EXPECT_GT(std::min(whole, broken), 100);
    EXPECT_TRUE(bert.IsMaster() && cleo.InSession() && cleo.roster.Count() == 2);
}

}  // namespace
}  // namespace corvanta
