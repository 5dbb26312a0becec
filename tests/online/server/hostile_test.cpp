#include <random>

#include "tests/online/server/rules_bench.h"

namespace corvanta {
namespace {

using namespace protocol;
using Game = RulesBench::Game;

TEST(HostileGame, IsDisconnectedForAMalformedPacketOfWhichNothingCounts) {
    const u8 mail = ToServer(SendMail{}).index();
    std::vector<u8> tooLong = {mail, 1, 0, 0, 0x81, maxPayloadBytes / 0x80};
    tooLong.resize(tooLong.size() + maxPayloadBytes + 1);
    const struct {
        const char* fault;
        std::vector<u8> bytes;
    } cases[] = {{"no such message", {u8(std::variant_size_v<ToServer>)}},
                 {"cut short", {mail, 1}},
                 {"a length beyond the packet", {mail, 1, 0, 0, 2, 'x'}},
                 {"a length beyond the field", tooLong},
                 {"no such choice", {mail, 1, 0, u8(MailKind::Count), 0}},
                 {"neither true nor false", {u8(ToServer(PublishStream{}).index()), 0, 0, 2}}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.fault);
        RulesBench bench;
        Game &good = bench.guestWho(CreateSession{}), &bad = bench.guestWho(JoinSession{});
        std::vector<u8> packet = packetOf(ToServer(SendMail{}));
        packet.insert(packet.end(), row.bytes.begin(), row.bytes.end());
        bench.lines.clear();
        bad.sendPacket(packet);
        EXPECT_TRUE(bad.closed);
        EXPECT_EQ(bench.lines.size(), 1u);
        EXPECT_FALSE(good.take<Mail>());
        EXPECT_TRUE(good.take<MemberLeft>());
    }
}

TEST(HostileGame, GetsNothingWithoutALogonAndIsDroppedAfterFiveSeconds) {
    RulesBench bench;
    Game& game = bench.connect();
    game.send(ListSessions{}, CreateSession{}, Ping{});
    bench.pass(4'900'000);
    EXPECT_FALSE(game.closed);
    bench.pass(200'000);
    EXPECT_TRUE(game.closed && game.unread.empty());
}

TEST(HostileGame, IsDisconnectedForAFlood) {
    const std::vector<u8> payload(2000);
    const struct {
        ToServer message;
        int allowed;  // in a second
    } cases[] = {{SendMail{}, 2000}, {SendMail{.bytes = {payload}}, 130}};
    for (const auto& row : cases) {
        RulesBench bench;
        Game& game = bench.guest();
        for (int round = 0; round < 2; round++) {
            bench.pass(RulesBench::second);
            for (int i = 0; i < row.allowed; i++)
                game.send(row.message);
        }
        EXPECT_FALSE(game.closed);
        game.send(row.message);
        EXPECT_TRUE(game.closed);
    }
}

// About what the link sends for a game's packets.
size_t bytesSentTo(const Game& game) {
    size_t bytes = 0;
    for (const std::vector<u8>& packet : game.packets)
        bytes += packet.size() + 48;
    return bytes;
}

// A game that can't take all that is sent to it loses its connection. A slow connection takes a few hundred
// KB a second.
TEST(HostileGame, CannotCrowdTheOthersOutWithFriendsAtItsAddress) {
    constexpr size_t most = 256 << 10;
    const std::vector<u8> payload(2000);
    const struct {
        const char* flood;
        std::vector<u8> packet;
    } cases[] = {{"long mail", packetOf(SendMail{.bytes = {payload}})},
                 {"short mail", packetOf(SendMail{})},
                 {"pings", packetOf(Ping{})},
                 {"coming and going", packetOf(LeaveSession{}, JoinSession{"sample"})},
                 {"mail in passing", packetOf(JoinSession{"sample"}, SendMail{.bytes = {payload}},
                                              SendMail{.bytes = {payload}}, LeaveSession{})}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.flood);
        RulesBench bench;
        Game& host = bench.guestWho(CreateSession{{"sample"}});
        Game& friendOfHis = bench.guestWho(JoinSession{"sample"});
        for (int stranger = 0; stranger < 20; stranger++) {  // a stranger who is thrown out comes again
            Game& bad = bench.logOn(guestLogon("Mallory"), 2);
            bad.send(JoinSession{"sample"});
            for (int i = 0; i < 500 && !bad.closed; i++) {
                bad.sendPacket(row.packet);
                for (auto& [peer, game] : bench.games) {
                    game.unread.clear();
                    if (&game != &host)
                        game.packets.clear();
                }
            }
        }
        EXPECT_LT(bytesSentTo(host), most);
        EXPECT_TRUE(friendOfHis.ask<Pong>(Ping{}));
    }
}

TEST(HostileGame, IsNotOneThatRacesWithNineteenFriendsAtItsAddress) {
    constexpr u64 interval = RulesBench::second / 30;  // between two records of a car
    const std::vector<u8> record(40);
    RulesBench bench;
    Game& host = bench.guestWho(CreateSession{{"sample"}});
    std::vector<Game*> others;
    while (others.size() < maxMembers - 1)
        others.push_back(&bench.guestWho(JoinSession{"sample"}));
    for (u64 time = 0; time < 3 * RulesBench::second; time += interval) {
        std::vector<u8> ofAllCars;
        for (u16 car = 0; car < maxMembers; car++)
            std::ranges::copy(packetOf(WriteStream{car, {record}}), std::back_inserter(ofAllCars));
        host.sendPacket(ofAllCars, RulesBench::Channel::Unreliable);
        for (Game* const game : others)
            game->send(WriteStream{0, {record}});
        bench.pass(interval);
    }
    EXPECT_FALSE(host.closed);
    EXPECT_TRUE(std::ranges::none_of(others, &Game::closed));
}

TEST(HostileGame, CannotPileUpWorkForTheStore) {
    RulesBench bench;
    Game& game = bench.guest();
    bench.isStoreBusy = true;
    for (int i = 0; i < 100; i++)
        game.send(ListBestTimes{});
    EXPECT_TRUE(game.closed);
}

// Messages of every kind with ids and names that exist, some of them damaged afterwards.
class Nonsense {
public:
    u32 below(u32 limit) { return dice() % limit; }

    std::vector<u8> packet(ClientId someone) {
        std::vector<u8> bytes = packetOf(message(someone), message(someone));
        if (below(100) == 0)
            std::ranges::generate(bytes, std::ref(dice));
        else if (below(100) == 0)
            bytes.resize(below(bytes.size() + 8));
        else if (below(10) == 0)
            bytes[below(bytes.size())] ^= 1 << below(8);
        return bytes;
    }

private:
    ToServer message(ClientId someone) {
        const u16 small = below(4);
        const bool flag = below(2);
        const Bytes<0> bytes = bytesOf(flag ? "evil" : "longer");
        const ToServer messages[] = {
            flag ? guestLogon("Mallory") : accountLogon("Eve"),
            Ping{dice(), small},
            ListSessions{},
            ListBestTimes{small},
            CreateSession{{"theirs", u8(timeAttackKind + below(3)), small, 50, u8(dice())}},
            JoinSession{below(4) ? "good" : "theirs"},
            LeaveSession{},
            StartSession{},
            ClaimMaster{},
            ClockReport{u64(dice()) << below(40)},
            PostRaceState{"%s%n\x1b"},
            SendMail{flag ? allPlayers : someone, MailKind::Message, bytes},
            PublishObject{small, Guard(below(4)), below(4), bytes},
            RequestObject{small, flag},
            WriteObject{small, bytes},
            RequestLock{small},
            ReleaseLock{small},
            PublishStream{small, flag},
            RemoveStream{small},
            SubscribeStream{{someone, small}, flag},
            WriteStream{small, bytes},
            PostGhost{bytes},
            PostLapTime{below(200'000)},
            FetchWorldGhost{}};
        static_assert(std::size(messages) == std::variant_size_v<ToServer>);
        return messages[below(std::size(messages))];
    }

    std::mt19937 dice{27};
};

void raceBesideNonsense(const ServerRules::Setup& setup) {
    constexpr int steps = 2500;
    constexpr u64 step = 20'000;
    RulesBench bench(setup);
    Game& master = bench.guestWho(CreateSession{{"good", timeAttackKind}});
    bench.pass(RulesBench::second);
    Game& joiner = bench.guestWho(JoinSession{"good"});
    u64 time = 0;
    const auto pass = [&](u64 microseconds) {
        for (const u64 end = time + microseconds; time < end; time += step) {
            master.send(ClockReport{time});
            joiner.send(ClockReport{time});
            bench.pass(step);
        }
    };
    master.send(PublishObject{0, Guard::MastersLock, 0, bytesOf("good")}, PublishStream{0, true});
    pass(RulesBench::second);
    joiner.send(SubscribeStream{{master.id, 0}});
    pass(RulesBench::second);

    Nonsense nonsense;
    std::vector<Game*> strangers = {&bench.guest(), &bench.guest(), &bench.guest(), &bench.guest()};
    for (u32 i = 0; i < steps; i++) {
        for (Game*& stranger : strangers) {
            if (stranger->closed || nonsense.below(200) == 0) {
                stranger->vanish();
                bench.games.erase(stranger->peer);
                stranger = &bench.connect(i + 2);
            }
            const ClientId someone =
                nonsense.below(2) ? master.id : firstClientId + nonsense.below(i / 8 + 8);
            stranger->sendPacket(nonsense.packet(someone), RulesBench::Channel(nonsense.below(2)));
        }
        master.send(WriteStream{0, {&i, sizeof i}});
        pass(step);
    }
    for (Game* stranger : strangers)
        stranger->vanish();
    joiner.send(RequestObject{0});
    pass(RulesBench::second);

    u32 records = 0;
    for (const ToGame& message : joiner.unread) {
        ASSERT_FALSE(std::holds_alternative<MasterIs>(message));
        if (const auto* const record = std::get_if<StreamRecord>(&message)) {
            ASSERT_EQ(record->bytes.view(), Bytes<4>(&records, sizeof records).view());
            records++;
        }
    }
    EXPECT_EQ(records, u32(steps));
    EXPECT_EQ(joiner.take<ObjectContents>().value().bytes.view(), "good");
    EXPECT_TRUE(joiner.take<Mail>()) << "the strangers never got in";
}

TEST(HostileGame, DisturbsNobodyWithNonsense) { raceBesideNonsense({}); }

TEST(HostileGame, DisturbsNobodyWithNonsenseOnABadSteppedNetwork) {
    raceBesideNonsense({.stepped = true, .impairment = {30, 5}});
}

}  // namespace
}  // namespace corvanta
