#include "tests/online/server/rules_bench.h"

namespace corvanta {
namespace {

using namespace protocol;

class ServerSessions : public testing::Test, public RulesBench {
protected:
    static constexpr ObjectName table = 1, chunk = 2;

    static std::string contents(Game& game, ObjectName name) {
        return std::string(game.ask<ObjectContents>(RequestObject{name}).value().bytes.view());
    }
    static bool locks(Game& game, ObjectName name) {
        return game.ask<LockAnswer>(RequestLock{name}).value().granted;
    }
    static bool writes(Game& game, ObjectName name, const char* text) {
        game.send(WriteObject{name, bytesOf(text)});
        return contents(game, name) == text;
    }

    Game& host = guestWho(CreateSession{{"sample"}});
    Game& ben = guestWho(JoinSession{"sample"});
    Game& cleo = guestWho(JoinSession{});
};

TEST_F(ServerSessions, AJoinerLearnsWhoIsThereAndTheSessionsTime) {
    pass(3 * second);
    Game& late = guestWho(JoinSession{"sample"});
    const Entered entered = late.take<Entered>().value();
    EXPECT_EQ(entered.sessionMicroseconds, 3 * second);
    EXPECT_EQ(entered.master, host.id);
    ASSERT_EQ(entered.members.count, 4u);
    EXPECT_EQ(entered.members.items[1].name, ben.name);
    EXPECT_EQ(cleo.take<MemberJoined>().value().member.id, late.id);
}

TEST_F(ServerSessions, EachRefusalHasItsReasonAndTheNextTryWorks) {
    ben.send(StartSession{});  // not his to start
    guestWho(CreateSession{{.name = "small", .places = 1}});
    guestWho(CreateSession{{"running"}}).send(StartSession{});
    guestWho(CreateSession{{"attack", timeAttackKind}}).send(StartSession{});
    const struct {
        JoinSession join;
        const char* refusal;
    } cases[] = {{{"other"}, "no session"}, {{"sample", 60}, "frame rate"}, {{"", 60}, "frame rate"},
                 {{"small"}, "full"},       {{"running"}, "closed"},        {{"attack"}, ""},
                 {{"sample"}, ""}};
    Game& game = guest();
    for (const auto& row : cases) {
        game.send(row.join);
        EXPECT_EQ(game.refusal(), row.refusal) << row.join.name.view();
    }
}

TEST_F(ServerSessions, ThereAreSixteenAtMostAndEachEndsWithItsLastMember) {
    for (size_t i = 1; i < maxSessions; i++)
        guestWho(CreateSession{{"sample"}}).send(PostRaceState{"lap\t1"});
    Game& last = guestWho(CreateSession{{"one more"}});
    EXPECT_EQ(last.refusal(), "full");

    host.vanish();
    ben.send(LeaveSession{});
    EXPECT_EQ(last.ask<SessionList>(ListSessions{}).value().sessions.items[0].members, 1);
    cleo.vanish();
    const SessionList list = last.ask<SessionList>(ListSessions{}).value();
    EXPECT_EQ(list.sessions.count, maxSessions - 1);
    EXPECT_EQ(list.sessions.items[0].setup.name.view(), "sample2");
    EXPECT_EQ(list.sessions.items[0].raceState.view(), "lap 1");
}

TEST_F(ServerSessions, OnlyARacesHostDescribesIt) {
    const auto described = [&] { return ben.ask<SessionList>(ListSessions{})->sessions.items[0].raceState; };
    host.send(PostRaceState{"laps 3"});
    ben.send(PostRaceState{"laps 50"});
    EXPECT_EQ(described().view(), "laps 3");
    host.vanish();
    ben.send(ClaimMaster{}, PostRaceState{"laps 5"});
    EXPECT_EQ(described().view(), "laps 5");
}

TEST_F(ServerSessions, TheFirstToClaimFollowsAMasterWhoHasLeft) {
    EXPECT_EQ(ben.ask<MasterIs>(ClaimMaster{}).value().id, host.id);
    host.vanish();
    ASSERT_EQ(ben.unread.size(), 2u);
    EXPECT_EQ(std::get<MemberLeft>(ben.unread[0]).id, host.id);
    EXPECT_EQ(std::get<MasterIs>(ben.unread[1]).id, nobody);

    cleo.send(ClaimMaster{});
    EXPECT_EQ(ben.ask<MasterIs>(ClaimMaster{}).value().id, cleo.id);
}

TEST_F(ServerSessions, MailStaysInItsSessionAndNamesItsSender) {
    Game& stranger = guestWho(CreateSession{{"other"}});
    stranger.send(SendMail{ben.id}, SendMail{allPlayers});
    host.send(SendMail{allPlayers});
    ben.send(SendMail{cleo.id});
    EXPECT_FALSE(host.take<Mail>());
    EXPECT_EQ(ben.take<Mail>().value().sender, host.id);
    EXPECT_FALSE(ben.take<Mail>());
    EXPECT_EQ(cleo.take<Mail>().value().sender, host.id);
    EXPECT_EQ(cleo.take<Mail>().value().sender, ben.id);
}

TEST_F(ServerSessions, AnObjectIsWaitedForKeepsItsSizeAndOutlivesItsPublisher) {
    EXPECT_FALSE(ben.ask<ObjectContents>(RequestObject{table, true}));
    EXPECT_FALSE(cleo.ask<ObjectPublished>(PublishObject{table, Guard::Master, 0, bytesOf("own")})->accepted);
    host.send(PublishObject{table, Guard::Master, 0, bytesOf("one")});
    EXPECT_FALSE(
        host.ask<ObjectPublished>(PublishObject{table, Guard::Master, 0, bytesOf("four")})->accepted);
    host.send(WriteObject{table, bytesOf("three")}, WriteObject{table, bytesOf("two")});

    EXPECT_EQ(ben.take<ObjectContents>().value().bytes.view(), "one");
    EXPECT_EQ(ben.take<ObjectContents>().value().bytes.view(), "two");
    EXPECT_FALSE(cleo.take<ObjectContents>() || host.take<ObjectContents>());
    EXPECT_FALSE(writes(ben, table, "ben"));
    host.vanish();
    EXPECT_EQ(contents(cleo, table), "two");
}

TEST_F(ServerSessions, OnlyALocksHolderWritesWhatItGuards) {
    host.send(PublishObject{table, Guard::Lock, 0, bytesOf("one")},
              PublishObject{chunk, Guard::OthersLock, table, bytesOf("one")});
    EXPECT_FALSE(writes(host, table, "two") || writes(host, chunk, "two"));
    EXPECT_FALSE(locks(ben, chunk));
    ASSERT_TRUE(locks(ben, table));
    EXPECT_TRUE(writes(ben, table, "ben") && writes(ben, chunk, "ben"));

    cleo.send(ReleaseLock{table});
    host.send(PublishObject{table, Guard::Master, 0, bytesOf("two")});
    EXPECT_FALSE(locks(cleo, table));
    EXPECT_EQ(contents(cleo, table), "ben");
    ben.vanish();
    ASSERT_TRUE(locks(cleo, table));
    cleo.send(ReleaseLock{table});
    EXPECT_FALSE(writes(cleo, table, "two"));
}

TEST_F(ServerSessions, AMemberWhoKeepsALockThatAnotherWantsIsDisconnected) {
    host.send(PublishObject{table, Guard::Lock, 0, bytesOf("one")});
    ASSERT_TRUE(locks(ben, table));
    pass(60 * second);
    for (int tries = 0; tries < 3; tries++, pass(5 * second)) {
        EXPECT_FALSE(locks(cleo, table));
        ben.send(ReleaseLock{table}, RequestLock{table});
    }
    EXPECT_TRUE(locks(cleo, table));
    EXPECT_TRUE(writes(cleo, table, "two"));
    EXPECT_TRUE(ben.closed && !cleo.closed && !host.closed);
}

TEST_F(ServerSessions, TwoMembersWhoHandALockToEachOtherCannotKeepItFromAThird) {
    host.send(PublishObject{table, Guard::Lock, 0, bytesOf("one")});
    Game *holder = &ben, *next = &guestWho(JoinSession{});
    ASSERT_TRUE(locks(*holder, table));
    bool isHis = false;
    for (int seconds = 0; !isHis && seconds < 20; seconds++, pass(second)) {
        isHis = seconds % 5 == 0 && locks(cleo, table);
        holder->send(ReleaseLock{table});
        if (locks(*next, table))
            std::swap(holder, next);
    }
    EXPECT_TRUE(isHis);
    EXPECT_TRUE(writes(cleo, table, "two"));
}

TEST_F(ServerSessions, AMemberWhoWritesAnImpossibleLapTimeIsDisconnectedAndTheTableStays) {
    const auto lapTimes = [](f32 one, f32 other) {
        return std::string(1, 'x') + std::string(reinterpret_cast<const char*>(&one), 4) + "-" +
               std::string(reinterpret_cast<const char*>(&other), 4);
    };
    const std::string good = lapTimes(84, 10);
    host.send(PublishObject{table, Guard::Lock, 0, bytesOf(good), {.first = 1, .stride = 5, .count = 2}});
    for (const f32 time : {0.001f, -1.0f, std::numeric_limits<f32>::quiet_NaN()}) {
        Game& cheat = guestWho(JoinSession{});
        ASSERT_TRUE(locks(cheat, table));
        cheat.send(WriteObject{table, bytesOf(lapTimes(80, time))});
        EXPECT_TRUE(cheat.closed) << time;
    }
    EXPECT_EQ(contents(ben, table), good);
}

TEST_F(ServerSessions, TheMastersLockIsAnybodysOnlyWhileThereIsNoMaster) {
    host.send(PublishObject{table, Guard::MastersLock, 0, bytesOf("one")});
    EXPECT_FALSE(locks(ben, table));
    EXPECT_TRUE(locks(host, table));
    host.vanish();
    EXPECT_TRUE(locks(ben, table));
}

TEST_F(ServerSessions, ObjectsAndStreamsAreLimited) {
    for (u32 i = 0; i <= maxObjects; i++)
        EXPECT_EQ(host.ask<ObjectPublished>(PublishObject{i})->accepted, i < maxObjects);
    for (u16 i = 0; i <= maxStreams; i++)
        EXPECT_EQ(ben.ask<StreamRefused>(PublishStream{i}).has_value(), i == maxStreams);
    ben.send(RemoveStream{0});
    EXPECT_FALSE(ben.ask<StreamRefused>(PublishStream{99}));
}

TEST_F(ServerSessions, RecordsOfOnePacketReachTheirSubscribersInOne) {
    host.send(PublishStream{1}, PublishStream{2}, PublishStream{3, true});
    for (u16 number : {1, 2, 3})
        ben.send(SubscribeStream{{host.id, number}});
    const size_t before = ben.packets.size();
    cleo.send(WriteStream{1, bytesOf("not hers")});
    host.send(WriteStream{1, bytesOf("car 1")}, WriteStream{2, bytesOf("car 2")});
    EXPECT_EQ(ben.packets.size(), before + 1);
    EXPECT_EQ(ben.lastChannel, Channel::Unreliable);
    EXPECT_EQ(ben.take<StreamRecord>().value().bytes.view(), "car 1");
    EXPECT_EQ(ben.take<StreamRecord>().value().stream, (StreamId{host.id, 2}));
    EXPECT_FALSE(cleo.take<StreamRecord>());

    ben.send(SubscribeStream{{host.id, 1}, false});
    host.send(WriteStream{1, bytesOf("car 1")}, WriteStream{3, bytesOf("ghost")});
    EXPECT_EQ(ben.take<StreamRecord>().value().bytes.view(), "ghost");
    EXPECT_EQ(ben.lastChannel, Channel::Reliable);
}

TEST(ServerTime, ASteppedSessionFollowsItsSlowestMemberAndWaitsForTheStore) {
    RulesBench bench({.stepped = true});
    RulesBench::Game &anna = bench.guestWho(CreateSession{}), &ben = bench.guestWho(JoinSession{});
    bench.pass(RulesBench::second);
    EXPECT_FALSE(anna.ask<SessionClock>(ClockReport{60'000}));
    EXPECT_EQ(ben.ask<SessionClock>(ClockReport{20'000}).value().microseconds, 20'000u);

    bench.isStoreBusy = true;
    anna.send(FetchWorldGhost{});
    EXPECT_FALSE(ben.ask<SessionClock>(ClockReport{40'000}));
    bench.isStoreBusy = false;
    bench.runStore();
    EXPECT_EQ(ben.take<SessionClock>().value().microseconds, 40'000u);
}

TEST(ServerTime, ADelayCountsInSteppedTimeAndHoldsNobodyWhoLeaves) {
    RulesBench bench({.stepped = true, .impairment = {.delayMs = 50}});
    RulesBench::Game &anna = bench.guestWho(CreateSession{}), &ben = bench.guestWho(JoinSession{});
    ASSERT_TRUE(ben.take<Entered>());
    anna.send(SendMail{});
    bench.pass(RulesBench::second);
    u64 time = 0;
    for (; !ben.take<Mail>() && time < RulesBench::second; time += 10'000)
        for (RulesBench::Game* game : {&anna, &ben})
            game->send(ClockReport{time + 10'000});
    EXPECT_EQ(time, 100'000u);

    anna.send(LeaveSession{});
    EXPECT_EQ(ben.ask<SessionClock>(ClockReport{200'000}).value().microseconds, 200'000u);
}

TEST(ServerTime, LossDropsUnreliablePacketsAndHoldsReliableOnesBackInOrder) {
    using platform::net::Channel;
    constexpr u64 interval = 200'000, delay = 50'000;
    DelayLine line({.delayMs = 50, .lossPercent = 10}, 1);
    int unreliable = 0, reliable = 0, late = 0;
    for (u64 now = 0; now < 1000 * interval; now += 10'000) {
        const u8 number[] = {u8(now / interval)};
        if (now % interval == 0)
            for (const Channel channel : {Channel::Reliable, Channel::Unreliable, Channel::Reliable})
                line.push(now, channel, number);
        for (DelayLine::Packet packet; line.pop(now, packet);) {
            const bool isReliable = packet.channel == Channel::Reliable;
            const bool isLate = isReliable && now % interval == 3 * delay;
            ASSERT_TRUE(now % interval == delay || isLate);
            ASSERT_EQ(packet.bytes[0], number[0]);
            (isReliable ? reliable : unreliable)++;
            late += isLate;
        }
    }
    EXPECT_EQ(reliable, 2000);
    EXPECT_NEAR(unreliable, 900, 30);
    EXPECT_NEAR(late, 100 + 190, 50);  // the second of a pair also waits for the first
}

}  // namespace
}  // namespace corvanta
