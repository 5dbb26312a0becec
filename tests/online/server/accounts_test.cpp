#include <sqlite3.h>

#include <filesystem>

#include "tests/online/server/rules_bench.h"
#include "tests/support/temporary_directory.h"

namespace corvanta {
namespace {

using namespace protocol;

class ServerAccounts : public testing::Test, public RulesBench {
protected:
    std::string refusalOf(const Logon& logon, u32 address = 1) {
        Game& game = logOn(logon, address);
        const std::string refusal = game.refusal();
        EXPECT_EQ(game.closed, !refusal.empty());
        game.vanish();
        return refusal;
    }
    Game& driver(const Logon& logon, u32 track = 3, u8 frameRate = 50) {
        Game& game = logOn(logon);
        game.send(CreateSession{{.kind = timeAttackKind, .track = track, .frameRate = frameRate}});
        return game;
    }
    static bool post(Game& game, u32 milliseconds, const char* ghost = nullptr) {
        if (ghost)
            game.send(PostGhost{bytesOf(ghost)});
        return game.ask<LapTimePosted>(PostLapTime{milliseconds}).value().stored;
    }
};

TEST_F(ServerAccounts, NamesHaveTheirForm) {
    const std::pair<const char*, const char*> cases[] = {{"A", "logon"},
                                                         {"Al", ""},
                                                         {"Fifteen-_Letter", ""},
                                                         {"Sixteen-_Letters", "logon"},
                                                         {"x';DROP TABLE", "logon"}};
    for (const auto& [name, refusal] : cases)
        EXPECT_EQ(refusalOf(accountLogon(name)), refusal) << name;
}

TEST_F(ServerAccounts, WhatWasSignedForAnotherConnectionLogsNobodyOn) {
    EXPECT_EQ(refusalOf(accountLogon("Anna")), "");
    EXPECT_EQ(refusalOf(accountLogon("Anna", "swordfish", bytesOf("another"))), "logon");
    Logon forged = accountLogon("Anna");
    forged.proof.signature = {};
    EXPECT_EQ(refusalOf(forged), "logon");
}

// The store of an earlier version, which had hashes of passwords.
TEST(ServerStore, AnAccountWithoutAKeyGetsThatOfItsNextLogonAndKeepsItsTimes) {
    const TemporaryDirectory directory;
    const std::string path = directory.path() + "/community.db";
    sqlite3* old = nullptr;
    ASSERT_EQ(sqlite3_open(path.c_str(), &old), SQLITE_OK);
    ASSERT_EQ(sqlite3_exec(old, R"(
        CREATE TABLE accounts (
            id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE COLLATE NOCASE, password_hash TEXT NOT NULL);
        CREATE TABLE times (
            id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts,
            track INTEGER NOT NULL, frame_rate INTEGER NOT NULL, milliseconds INTEGER NOT NULL, ghost BLOB,
            UNIQUE (account, track, frame_rate));
        INSERT INTO accounts VALUES (1, 'Anna', '$argon2id$');
        INSERT INTO times VALUES (1, 1, 3, 50, 84512, NULL);
        PRAGMA user_version = 1;)",
                           nullptr, nullptr, nullptr),
              SQLITE_OK);
    sqlite3_close(old);

    using Outcome = store::LogOn::Outcome;
    const auto logOn = [&](u8 key, bool mayMake) {
        Store store;
        EXPECT_TRUE(store.open(path));
        store::Job job{.task = store::LogOn{.name = "anna", .key = {key}, .mayMake = mayMake}};
        store.work(job);
        return std::get<store::LogOn>(job.task).outcome;
    };
    EXPECT_EQ(logOn(1, false), Outcome::Refused);
    EXPECT_EQ(logOn(1, true), Outcome::Made);
    EXPECT_EQ(logOn(2, true), Outcome::WrongPassword);
    EXPECT_EQ(logOn(1, false), Outcome::Known);

    Store store;
    ASSERT_TRUE(store.open(path));
    store::Job job{.task = store::ListTimes{{3, 50}}};
    store.work(job);
    const BestTimes& list = std::get<store::ListTimes>(job.task).times;
    ASSERT_EQ(list.times.count, 1u);
    EXPECT_EQ(list.times.items[0].name.view(), "Anna");
}

TEST_F(ServerAccounts, AnAccountKeepsItsPasswordAndSpellingAndIsLoggedOnOnce) {
    Game& first = logOn(accountLogon("Anna"));
    EXPECT_EQ(refusalOf(accountLogon("ANNA")), "logon");
    first.vanish();
    EXPECT_EQ(refusalOf(accountLogon("anna", "Swordfish")), "logon");
    EXPECT_EQ(logOn(accountLogon("anna")).name.view(), "Anna");
}

TEST_F(ServerAccounts, GuestsTakeNobodysName) {
    logOn(accountLogon("Anna")).vanish();
    EXPECT_EQ(logOn(guestLogon("anna")).name.view(), "anna2");
    EXPECT_EQ(logOn(guestLogon("Anna")).name.view(), "Anna3");
    EXPECT_EQ(logOn(guestLogon("A long\nname here")).name.view(), "A long name her");
    EXPECT_EQ(logOn(guestLogon("A long name her")).name.view(), "A long name he2");
    EXPECT_EQ(logOn(guestLogon(" Anna \xA0")).name.view(), "Anna4") << "they would look alike";
    EXPECT_EQ(logOn(guestLogon("  ")).name.view(), "Guest");
    EXPECT_EQ(refusalOf(accountLogon("Anna")), "");
}

TEST_F(ServerAccounts, FiveWrongPasswordsMakeAnAddressWaitEvenWhenTheyComeAtOnce) {
    logOn(accountLogon("Anna")).vanish();
    isStoreBusy = true;
    for (int i = 0; i < 5; i++)
        logOn(accountLogon("Anna", "a guess"));
    Game& lucky = logOn(accountLogon("Anna"));
    isStoreBusy = false;
    runStore();
    EXPECT_EQ(lucky.refusal(), "logon");

    EXPECT_EQ(refusalOf(accountLogon("Anna"), 2), "");
    pass(59 * second);
    EXPECT_EQ(refusalOf(accountLogon("Anna")), "logon");
    pass(2 * second);
    EXPECT_EQ(refusalOf(accountLogon("Anna")), "");
}

TEST_F(ServerAccounts, AnAddressMakesFiveAccountsInAnHour) {
    for (const char* name : {"n1", "n2", "n3", "n4", "n5"})
        EXPECT_EQ(refusalOf(accountLogon(name)), "");
    EXPECT_EQ(refusalOf(accountLogon("n6")), "logon");
    EXPECT_EQ(refusalOf(accountLogon("n1")), "");
    pass(3600 * second);
    EXPECT_EQ(refusalOf(accountLogon("n6")), "");
}

TEST(ServerPassword, IsAskedOfEverybodyAndCannotBeGuessedQuickly) {
    RulesBench bench({.password = "paddock"});
    const auto refusalOf = [&](const char* password) { return bench.logOn({bytesOf(password)}).refusal(); };
    EXPECT_EQ(refusalOf("paddock"), "");
    for (const char* wrong : {"", "paddoc", "paddocks", "Paddock", "pit"})
        EXPECT_EQ(refusalOf(wrong), "server password");
    EXPECT_EQ(refusalOf("paddock"), "logon");
    for (const std::string& line : bench.lines)
        EXPECT_EQ(line.find("addoc"), line.npos);
}

TEST_F(ServerAccounts, OnlyAnAccountsBestTimeIsKept) {
    Game &anna = driver(accountLogon("Anna")), &guest = driver(guestLogon("Ben"));
    EXPECT_EQ(anna.take<WorldBest>().value().best.milliseconds, noLapTime);
    Game& cheat = driver(accountLogon("Cleo"));
    cheat.send(PostLapTime{9'999});
    EXPECT_TRUE(cheat.closed);
    EXPECT_FALSE(post(anna, 3'600'001));
    EXPECT_TRUE(post(anna, 85'000, "first"));
    EXPECT_TRUE(post(anna, 84'512, "best"));
    EXPECT_FALSE(post(anna, 84'512, "equal"));
    EXPECT_FALSE(post(anna, 86'000, "slower"));
    EXPECT_FALSE(post(guest, 80'000, "a guest's"));

    const WorldGhost ghost = guest.ask<WorldGhost>(FetchWorldGhost{}).value();
    EXPECT_EQ(ghost.best.name.view(), "Anna");
    EXPECT_EQ(ghost.best.milliseconds, 84'512u);
    EXPECT_EQ(ghost.bytes.view(), "best");

    EXPECT_TRUE(post(anna, 84'000));
    EXPECT_TRUE(guest.ask<WorldGhost>(FetchWorldGhost{}).value().bytes.empty()) << "no other lap's ghost";
}

TEST_F(ServerAccounts, AWorldsBestIsToldToAllOnItsTrackAndFrameRate) {
    Game &anna = driver(accountLogon("Anna")), &ben = driver(accountLogon("Ben"));
    Game &elsewhere = driver(guestLogon("Cleo"), 4), &faster = driver(guestLogon("Dan"), 3, 60);
    for (Game* game : {&ben, &elsewhere, &faster})
        game->unread.clear();
    post(anna, 85'000);
    EXPECT_TRUE(anna.take<WorldBest>());
    EXPECT_EQ(ben.take<WorldBest>().value().best.milliseconds, 85'000u);
    EXPECT_TRUE(elsewhere.unread.empty() && faster.unread.empty());

    EXPECT_TRUE(post(ben, 85'000));
    EXPECT_FALSE(anna.take<WorldBest>());
    EXPECT_EQ(driver(guestLogon("Eve")).take<WorldBest>().value().best.name.view(), "Anna");
}

TEST_F(ServerAccounts, OnlyTracksAndFrameRatesThatAGameHasCanBeFilledWithTimes) {
    Game& stranger = logOn(accountLogon("Mallory"));
    for (const SessionSetup& setup : {SessionSetup{.track = maxTracks}, {.track = ~0u}, {.frameRate = 51}}) {
        stranger.send(CreateSession{setup});
        EXPECT_EQ(stranger.refusal(), "no session");
        EXPECT_FALSE(post(stranger, 85'000, "a ghost"));
    }
    stranger.send(CreateSession{{.track = maxTracks - 1, .frameRate = 60}});
    EXPECT_TRUE(post(stranger, 85'000));
}

TEST(ServerStore, AFullOneKeepsEveryTimeAndTheBestGhosts) {
    constexpr i64 fullAt = 20 * i64(maxGhostBytes);
    const TemporaryDirectory directory;
    const std::string path = directory.path() + "/community.db";
    Store store(fullAt);
    ASSERT_TRUE(store.open(path));
    const auto work = [&]<class Task>(Task task) {
        store::Job job{.task = std::move(task)};
        store.work(job);
        return std::get<Task>(job.task);
    };
    const std::vector<u8> ghost(maxGhostBytes, 7);
    for (u32 i = 0; i < 100; i++) {
        const store::AccountId account =
            work(store::LogOn{.name = std::string_view("n" + std::to_string(i)), .mayMake = true}).account;
        EXPECT_TRUE(work(store::PostTime{{3, 50}, account, {"", 80'000 + i}, ghost}).stored);
    }
    EXPECT_LT(std::filesystem::file_size(path), size_t(fullAt) + 2 * maxGhostBytes);
    EXPECT_EQ(work(store::FindBest{{3, 50}, true}).ghost, ghost);
    EXPECT_EQ(work(store::ListTimes{{3, 50}}).times.times.count, bestTimesListed);
}

TEST_F(ServerAccounts, TheListHasTheTenBest) {
    for (u32 i = 0; i < 12; i++) {
        Game& game = logOn(accountLogon(("driver" + std::to_string(i)).c_str()), i);
        game.send(CreateSession{{.track = 3}});
        post(game, 90'000 - i);
    }
    const BestTimes list = guest().ask<BestTimes>(ListBestTimes{3, 50}).value();
    ASSERT_EQ(list.times.count, 10u);
    EXPECT_EQ(list.times.items[0].name.view(), "driver11");
    EXPECT_EQ(list.times.items[9].milliseconds, 89'998u);
}

}  // namespace
}  // namespace corvanta
