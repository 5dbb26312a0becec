#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <random>

#include "tests/online/server/games.h"
#include "tests/support/console.h"
#include "tests/support/relay.h"

namespace corvanta {
namespace {

using namespace protocol;
using platform::net::Ending;
using platform::net::Link;

TEST(ServerProgram, TwoGamesExchangeAMessageAndKeepSteppedTimeTogether) {
    TestServer server({.stepped = true});
    LinkedGame host(server.linkSetup()), joiner(server.linkSetup());
    const ClientId hostId = host.ask<LoggedOn>(host.accountLogon("Anna")).value().you.id;
    ASSERT_TRUE(joiner.ask<LoggedOn>(guestLogon("Ben")));
    ASSERT_TRUE(host.ask<WorldBest>(CreateSession{{"sample"}}));
    ASSERT_TRUE(joiner.ask<WorldBest>(JoinSession{}));

    host.send(SendMail{allPlayers, MailKind::Message, bytesOf("hello")});
    host.send(ClockReport{40'000});
    const Mail mail = joiner.await<Mail>().value();
    EXPECT_EQ(mail.sender, hostId);
    EXPECT_EQ(mail.bytes.view(), "hello");

    joiner.send(ClockReport{20'000});
    EXPECT_EQ(host.await<SessionClock>().value().microseconds, 20'000u);
    joiner.link.close();
    EXPECT_EQ(host.await<SessionClock>().value().microseconds, 40'000u);
}

bool holds(const auto& bytes, std::string_view text) {
    return !std::ranges::search(bytes, text, [](u8 one, u8 other) { return one == other; }).empty();
}

size_t linesOf(const std::string& text) { return std::ranges::count(text, '\n'); }

TEST(ServerProgram, TellsItsGamesWhenItIsAskedToEnd) {
    for (const int signal : {SIGINT, SIGTERM}) {
        TestServer server;
        LinkedGame game(server.linkSetup());
        ASSERT_TRUE(game.ask<LoggedOn>(guestLogon("Ben")));
        EXPECT_EQ(server.stop(signal), 0);
        EXPECT_EQ(game.awaitEnd(), Ending::Closed);
        EXPECT_EQ(server.output(), "server: listening on 127.0.0.1:" + std::to_string(server.port) +
                                       "\nserver: Ben (127.0.0.1) arrived as a guest\n");
    }
}

TEST(ServerProgram, EndsWithOneLineWhenItsPortIsInUse) {
    TestServer first, second;
    second.stop(SIGTERM);
    second.port = first.port;
    EXPECT_FALSE(second.start());
    EXPECT_EQ(second.stop(0), 1);
    EXPECT_EQ(second.output(), "server: 127.0.0.1:" + std::to_string(first.port) + " is in use\n");
}

TEST(ServerProgram, NamesADamagedFileAndLeavesItAlone) {
    using Damage = void (*)(std::string&);
    const Damage cut = [](std::string& bytes) { bytes.resize(bytes.size() / 2); };
    const Damage flip = [](std::string& bytes) { bytes[3] ^= 1; };
    const Damage scribble = [](std::string& bytes) { bytes.replace(4096, 16, 16, '\xEE'); };
    const std::pair<std::string, Damage> cases[] = {{"server/key", cut},
                                                    {"server/key", flip},
                                                    {"server/community.db", cut},
                                                    {"server/community.db", flip},
                                                    {"server/community.db", scribble}};
    for (const auto& [file, damage] : cases) {
        TestServer server;
        server.stop(SIGTERM);
        std::string bytes = server.directory.read(file);
        damage(bytes);
        server.directory.write(file, bytes);
        EXPECT_FALSE(server.start());
        EXPECT_EQ(server.stop(SIGKILL), 1);
        EXPECT_TRUE(holds(server.output(), file) && linesOf(server.output()) == 1) << server.output();
        EXPECT_TRUE(server.directory.read(file) == bytes) << file;
    }
}

TEST(ServerProgram, KilledInAWriteItKeepsATimeWithItsGhost) {
    const auto ghostOf = [](u32 milliseconds) { return std::vector<u8>(maxGhostBytes, u8(milliseconds)); };
    TestServer server;
    u32 confirmed = noLapTime, next = 90'000;
    for (int round = 0; round < 4; round++) {
        LinkedGame game(server.linkSetup());
        ASSERT_TRUE(game.ask<LoggedOn>(game.accountLogon("Anna")));
        game.send(CreateSession{});
        const WorldGhost kept = game.ask<WorldGhost>(FetchWorldGhost{}).value();
        EXPECT_LE(kept.best.milliseconds, confirmed);
        EXPECT_TRUE(round == 0 || std::ranges::equal(kept.bytes, ghostOf(kept.best.milliseconds)));

        confirmed = next;
        for (int i = 0; i < 8; i++, next--) {
            game.send(PostGhost{{ghostOf(next)}});
            game.send(PostLapTime{next});
        }
        ASSERT_TRUE(game.await<LapTimePosted>().value().stored);
        server.stop(SIGKILL);  // among the other seven
        ASSERT_TRUE(server.start());
    }
}

TEST(ServerProgram, NeitherTheNetworkNorItsFilesGiveAPasswordAway) {
    TestServer server({.password = "paddock-pass"});
    const Relay relay({server.port});
    Link::Setup setup = server.linkSetup();
    setup.port = relay.port();
    LinkedGame game(setup);
    Logon logon = game.accountLogon("Annabelle");
    logon.serverPassword = bytesOf("paddock-pass");
    ASSERT_TRUE(game.ask<LoggedOn>(logon));
    ASSERT_TRUE(game.ask<Entered>(CreateSession{}));

    for (const Relay::Datagram& datagram : relay.recording())
        for (const char* secret : {"paddock-pass", "swordfish", "Annabelle"})
            EXPECT_FALSE(holds(datagram.bytes, secret));
    server.stop(SIGTERM);
    for (const auto& file : std::filesystem::recursive_directory_iterator(server.directory.path())) {
        if (!file.is_regular_file())
            continue;
        const std::string bytes =
            server.directory.read(file.path().lexically_relative(server.directory.path()).c_str());
        EXPECT_FALSE(holds(bytes, "paddock-pass") || holds(bytes, "swordfish")) << file;
    }
    EXPECT_EQ(std::filesystem::status(server.directory.path() + "/server/key").permissions(),
              std::filesystem::perms(0600));
}

TEST(ServerProgram, ARecordingThatIsPlayedAgainLogsNobodyOn) {
    TestServer server;
    const Relay relay({server.port});
    Link::Setup setup = server.linkSetup();
    setup.port = relay.port();
    ASSERT_TRUE(LinkedGame(setup).ask<LoggedOn>(guestLogon("Ben")));
    server.stop(SIGTERM);
    ASSERT_TRUE(server.start());  // ENet, as fresh as before, takes the recording for a connection

    const int socket = loopbackSocketTo(server.port);
    size_t answered = 0;
    for (const Relay::Datagram& datagram : relay.recording()) {
        u8 answer[2048];
        if (datagram.toServer)
            send(socket, datagram.bytes.data(), datagram.bytes.size(), 0);
        else if (pollfd input = {socket, POLLIN, 0}; poll(&input, 1, answered ? 200 : 60'000) > 0)
            answered += recv(socket, answer, sizeof answer, 0);
    }
    EXPECT_GT(answered, 0u);
    ASSERT_TRUE(LinkedGame(server.linkSetup()).ask<LoggedOn>(guestLogon("Cleo")));  // behind all of it
    close(socket);
    EXPECT_FALSE(holds(server.output(), "Ben")) << server.output();
}

TEST(ServerProgram, PrintsTenLinesASecondAtMost) {
    const u64 start = platform::net::realMicroseconds();
    TestServer server;
    for (int i = 0; i < 30; i++)
        ASSERT_TRUE(LinkedGame(server.linkSetup()).ask<LoggedOn>(guestLogon("Ben")));
    server.stop(SIGTERM);
    const u64 seconds = (platform::net::realMicroseconds() - start) / 1'000'000 + 1;
    EXPECT_LE(linesOf(server.output()), 1 + 10 * seconds);
}

TEST(ServerLink, ADifferenceIsRefusedWithItsReason) {
    TestServer server;
    Link::Setup newer = server.linkSetup(), stepped = newer, unknown = newer;
    newer.terms.version++;
    stepped.terms.stepped = true;
    unknown.server = "::1";  // looks nothing up, and is no IPv4 address
    EXPECT_EQ(LinkedGame(newer).ending, Ending::Version);
    EXPECT_EQ(LinkedGame(stepped).ending, Ending::Clock);
    EXPECT_EQ(LinkedGame(unknown).ending, Ending::NoServer);
    EXPECT_TRUE(holds(server.output(), "127.0.0.1 refused: version\n"));

    server.stop(SIGTERM);
    EXPECT_EQ(LinkedGame(server.linkSetup()).ending, Ending::NoServer);
}

TEST(ServerLink, AChangedKeyIsRefusedUntilItsLineIsRemoved) {
    TestServer server;
    server.directory.write("known_servers", "example.org:7001 0123");
    ASSERT_TRUE(LinkedGame(server.linkSetup()).connected);
    server.stop(SIGTERM);
    std::filesystem::remove(server.directory.path() + "/server/key");
    ASSERT_TRUE(server.start());

    const std::string line =
        printed([&] { EXPECT_EQ(LinkedGame(server.linkSetup()).ending, Ending::ServerKey); });
    EXPECT_TRUE(holds(line, "remove line 2 of " + server.directory.path() + "/known_servers")) << line;
    server.directory.write("known_servers", "");
    EXPECT_TRUE(LinkedGame(server.linkSetup()).connected);
}

TEST(ServerLink, TheTwentyFifthOfAnAddressIsToldThatItIsFull) {
    TestServer server;
    std::deque<LinkedGame> games;
    for (int i = 0; i < 24; i++)
        ASSERT_TRUE(games.emplace_back(server.linkSetup()).ask<LoggedOn>(guestLogon("Ben")));
    EXPECT_EQ(LinkedGame(server.linkSetup()).ending, Ending::Full);
    games.pop_back();
    EXPECT_TRUE(LinkedGame(server.linkSetup()).connected);
}

TEST(ServerLink, AGhostCrossesABadNetworkAndSilenceEndsBothSides) {
    TestServer server({.timeoutSeconds = 5});
    Relay relay({server.port, 5, 5});
    Link::Setup setup = server.linkSetup();
    setup.port = relay.port();
    LinkedGame far(setup), near(server.linkSetup());
    ASSERT_TRUE(near.ask<LoggedOn>(guestLogon("Ben")) && far.ask<LoggedOn>(far.accountLogon("Anna")));
    ASSERT_TRUE(far.ask<Entered>(CreateSession{}) && near.ask<Entered>(JoinSession{}));
    const std::vector<u8> ghost(maxGhostBytes, 7);
    far.send(PostGhost{{ghost}});
    far.send(PostLapTime{84'512});
    EXPECT_TRUE(std::ranges::equal(far.ask<WorldGhost>(FetchWorldGhost{}).value().bytes, ghost));

    relay.cut();
    EXPECT_TRUE(near.await<MemberLeft>());
    EXPECT_EQ(far.awaitEnd(), Ending::Silence);
}

TEST(ServerLink, RandomDatagramsAreDropped) {
    TestServer server;
    LinkedGame game(server.linkSetup());
    ASSERT_TRUE(game.ask<LoggedOn>(guestLogon("Ben")));
    const int socket = loopbackSocketTo(server.port);
    std::mt19937 dice(27);
    for (int i = 0; i < 500; i++) {
        std::vector<u8> bytes(4 + dice() % 200);
        std::ranges::generate(bytes, std::ref(dice));
        bytes[0] = 0x0F, bytes[1] = 0xFF, bytes[2] %= 13;  // from a newcomer, with one of ENet's commands
        send(socket, bytes.data(), bytes.size(), 0);
        ASSERT_TRUE(game.ask<Pong>(Ping{}));
    }
    close(socket);
    EXPECT_EQ(linesOf(server.output()), 2u);
}

}  // namespace
}  // namespace corvanta
