#include "online/server/store.h"

#include <sodium.h>
#include <sqlite3.h>

#include <cstdio>

namespace corvanta {
namespace {

constexpr i64 layoutVersion = 1;
constexpr int busyTimeoutMs = 2000;

// A time's `id` grows with every post, so that of two equal times the earlier stays ahead.
constexpr const char* makeTables = R"(
    BEGIN;
    CREATE TABLE accounts (
        id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE COLLATE NOCASE, password_hash TEXT NOT NULL);
    CREATE TABLE times (
        id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts,
        track INTEGER NOT NULL, frame_rate INTEGER NOT NULL, milliseconds INTEGER NOT NULL, ghost BLOB,
        UNIQUE (account, track, frame_rate));
    CREATE INDEX ranking ON times (track, frame_rate, milliseconds);
    PRAGMA user_version = 1;
    COMMIT;)";

constexpr const char* selectAccount = "SELECT id, name, password_hash FROM accounts WHERE name = ?1";
constexpr const char* insertAccount = "INSERT INTO accounts (name, password_hash) VALUES (?1, ?2)";
constexpr const char* selectRanking = R"(
    SELECT name, milliseconds, ghost FROM times JOIN accounts ON accounts.id = account
    WHERE track = ?1 AND frame_rate = ?2 ORDER BY milliseconds, times.id LIMIT ?3)";
// One statement, and so one transaction.
constexpr const char* replaceSlowerTime = R"(
    REPLACE INTO times (account, track, frame_rate, milliseconds, ghost) SELECT ?1, ?2, ?3, ?4, ?5
    WHERE NOT EXISTS (
        SELECT 1 FROM times WHERE account = ?1 AND track = ?2 AND frame_rate = ?3 AND milliseconds <= ?4))";

// A prepared statement with its values, which it borrows.
class Statement {
public:
    Statement(sqlite3* database, const char* text, const auto&... values) {
        status = sqlite3_prepare_v2(database, text, -1, &statement, nullptr);
        [[maybe_unused]] int index = 0;
        (bind(++index, values), ...);
    }
    ~Statement() { sqlite3_finalize(statement); }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    bool nextRow() {
        if (status == SQLITE_OK || status == SQLITE_ROW)
            status = sqlite3_step(statement);
        return status == SQLITE_ROW;
    }
    bool run() { return !nextRow() && status == SQLITE_DONE; }
    bool failed() const { return status != SQLITE_OK && status != SQLITE_ROW && status != SQLITE_DONE; }

    i64 number(int column) const { return sqlite3_column_int64(statement, column); }
    std::span<const u8> bytes(int column) const {
        const auto* const start = static_cast<const u8*>(sqlite3_column_blob(statement, column));
        return {start, size_t(sqlite3_column_bytes(statement, column))};
    }
    std::string_view text(int column) const { return protocol::Bytes<0>(bytes(column)).view(); }

private:
    void bind(int index, i64 value) { sqlite3_bind_int64(statement, index, value); }
    void bind(int index, const char* text) { sqlite3_bind_text(statement, index, text, -1, SQLITE_STATIC); }
    void bind(int index, const std::vector<u8>& blob) {
        sqlite3_bind_blob(statement, index, blob.data(), int(blob.size()), SQLITE_STATIC);
    }

    sqlite3_stmt* statement = nullptr;
    int status;
};

protocol::BestTime timeOf(const Statement& ranking) { return {ranking.text(0), u32(ranking.number(1))}; }

i64 firstNumber(sqlite3* database, const char* text) {
    Statement query(database, text);
    return query.nextRow() ? query.number(0) : -1;
}

bool isSound(sqlite3* database) {
    Statement check(database, "PRAGMA quick_check");
    return check.nextRow() && check.text(0) == "ok";
}

void reportFailure(sqlite3* database) {
    std::printf("server: %s: %s\n", sqlite3_db_filename(database, "main"), sqlite3_errmsg(database));
}

}  // namespace

bool store::isSameName(const protocol::Name& one, const protocol::Name& other) {
    return sqlite3_stricmp(one.c_str(), other.c_str()) == 0;
}

void Store::Closer::operator()(sqlite3* closing) const { sqlite3_close(closing); }

bool Store::open(const std::string& path) {
    sqlite3* opened = nullptr;
    const int status = sqlite3_open(path.c_str(), &opened);
    database.reset(opened);
    if (status != SQLITE_OK || sodium_init() < 0)
        return false;
    sqlite3_busy_timeout(opened, busyTimeoutMs);
    if (!isSound(opened) || sqlite3_db_readonly(opened, "main"))
        return false;
    if (firstNumber(opened, "SELECT count(*) FROM sqlite_schema") == 0)
        return sqlite3_exec(opened, makeTables, nullptr, nullptr, nullptr) == SQLITE_OK;
    return firstNumber(opened, "PRAGMA user_version") == layoutVersion &&
           !Statement(opened, selectAccount).failed() && !Statement(opened, selectRanking).failed();
}

void Store::work(store::Job& job) {
    std::visit([this](auto& task) { perform(task); }, job.task);
}

void Store::perform(store::LogOn& logOn) {
    using Outcome = store::LogOn::Outcome;
    const protocol::Name given = logOn.name;
    Statement account(database.get(), selectAccount, given.c_str());
    if (account.nextRow()) {
        logOn.account = account.number(0);
        logOn.name = account.text(1);
        const std::string hash(account.text(2));
        const bool matches =
            crypto_pwhash_str_verify(hash.c_str(), logOn.password.data(), logOn.password.size()) == 0;
        logOn.outcome = matches ? Outcome::Known : Outcome::WrongPassword;
    } else if (account.failed()) {
        reportFailure(database.get());
    } else if (logOn.mayMake) {
        makeAccount(logOn);
    }
    sodium_memzero(logOn.password.data(), logOn.password.size());
}

void Store::makeAccount(store::LogOn& logOn) {
    const bool strong = hashing == Hashing::Strong;
    char hash[crypto_pwhash_STRBYTES];
    if (crypto_pwhash_str(hash, logOn.password.data(), logOn.password.size(),
                          strong ? crypto_pwhash_OPSLIMIT_INTERACTIVE : crypto_pwhash_OPSLIMIT_MIN,
                          strong ? crypto_pwhash_MEMLIMIT_INTERACTIVE : crypto_pwhash_MEMLIMIT_MIN) != 0)
        return;
    if (!Statement(database.get(), insertAccount, logOn.name.c_str(), hash).run())
        return reportFailure(database.get());
    logOn.account = sqlite3_last_insert_rowid(database.get());
    logOn.outcome = store::LogOn::Outcome::Made;
}

void Store::perform(store::NameGuest& guest) {
    const auto isTaken = [&](const protocol::Name& name) {
        return std::ranges::any_of(guest.taken,
                                   [&](const auto& other) { return store::isSameName(name, other); }) ||
               Statement(database.get(), selectAccount, name.c_str()).nextRow();
    };
    const protocol::Name wanted = guest.name;
    for (int number = 2; isTaken(guest.name); number++)
        guest.name = store::numbered(wanted, number);
}

void Store::perform(store::ListTimes& list) {
    Statement ranking(database.get(), selectRanking, list.course.track, list.course.frameRate,
                      protocol::bestTimesListed);
    list.times.track = list.course.track;
    while (ranking.nextRow())
        list.times.times.add(timeOf(ranking));
}

void Store::perform(store::FindBest& find) {
    Statement ranking(database.get(), selectRanking, find.course.track, find.course.frameRate, 1);
    if (!ranking.nextRow())
        return;
    find.best = timeOf(ranking);
    if (const std::span ghost = ranking.bytes(2); find.withGhost && ghost.size() <= protocol::maxGhostBytes)
        find.ghost.assign(ghost.begin(), ghost.end());
}

void Store::perform(store::PostTime& post) {
    store::FindBest before = {post.course};
    perform(before);
    if (!Statement(database.get(), replaceSlowerTime, post.account, post.course.track, post.course.frameRate,
                   post.time.milliseconds, post.ghost)
             .run())
        return reportFailure(database.get());
    post.stored = sqlite3_changes(database.get()) > 0;
    post.isWorldBest = post.stored && post.time.milliseconds < before.best.milliseconds;
}

}  // namespace corvanta
