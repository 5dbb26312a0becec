#include "online/server/store.h"

#include <sqlite3.h>

#include <cstdio>

namespace corvanta {
namespace {

constexpr i64 layoutVersion = 2;
constexpr int busyTimeoutMs = 2000;

// A time's `id` grows with every post, so that of two equal times the earlier stays ahead.
constexpr const char* makeTables = R"(
    BEGIN;
    CREATE TABLE accounts (
        id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE COLLATE NOCASE, key BLOB);
    CREATE TABLE times (
        id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts,
        track INTEGER NOT NULL, frame_rate INTEGER NOT NULL, milliseconds INTEGER NOT NULL, ghost BLOB,
        UNIQUE (account, track, frame_rate));
    CREATE INDEX ranking ON times (track, frame_rate, milliseconds);
    PRAGMA user_version = 2;
    COMMIT;)";

// The first layout had a hash of each password, from which no key can be made. The first player to log on
// with such an account's name sets its new key.
constexpr const char* forgetPasswords = R"(
    BEGIN;
    ALTER TABLE accounts ADD COLUMN key BLOB;
    ALTER TABLE accounts DROP COLUMN password_hash;
    PRAGMA user_version = 2;
    COMMIT;)";

constexpr const char* selectAccount = "SELECT id, name, key FROM accounts WHERE name = ?1";
constexpr const char* insertAccount = "INSERT INTO accounts (name, key) VALUES (?1, ?2)";
constexpr const char* setAccountKey = "UPDATE accounts SET key = ?2 WHERE id = ?1";
constexpr const char* selectRanking = R"(
    SELECT name, milliseconds, ghost FROM times JOIN accounts ON accounts.id = account
    WHERE track = ?1 AND frame_rate = ?2 ORDER BY milliseconds, times.id LIMIT ?3)";
// One statement, and so one transaction.
constexpr const char* replaceSlowerTime = R"(
    REPLACE INTO times (account, track, frame_rate, milliseconds, ghost) SELECT ?1, ?2, ?3, ?4, ?5
    WHERE NOT EXISTS (
        SELECT 1 FROM times WHERE account = ?1 AND track = ?2 AND frame_rate = ?3 AND milliseconds <= ?4))";

// Nobody can ask for the ghost of a time that isn't the best.
constexpr const char* forgetHiddenGhosts = R"(
    UPDATE times SET ghost = NULL WHERE ghost IS NOT NULL AND EXISTS (
        SELECT 1 FROM times AS better WHERE better.track = times.track AND better.frame_rate = times.frame_rate
        AND (better.milliseconds, better.id) < (times.milliseconds, times.id)))";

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
    void bind(int index, std::span<const u8> blob) {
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
    if (status != SQLITE_OK)
        return false;
    sqlite3_busy_timeout(opened, busyTimeoutMs);
    if (!isSound(opened) || sqlite3_db_readonly(opened, "main"))
        return false;
    if (firstNumber(opened, "SELECT count(*) FROM sqlite_schema") == 0)
        return sqlite3_exec(opened, makeTables, nullptr, nullptr, nullptr) == SQLITE_OK;
    if (firstNumber(opened, "PRAGMA user_version") == 1 &&
        sqlite3_exec(opened, forgetPasswords, nullptr, nullptr, nullptr) != SQLITE_OK)
        return false;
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
        const std::span key = account.bytes(2);
        if (key.empty())
            setKey(logOn);
        else
            logOn.outcome = std::ranges::equal(key, logOn.key) ? Outcome::Known : Outcome::WrongPassword;
    } else if (account.failed()) {
        reportFailure(database.get());
    } else {
        setKey(logOn);
    }
}

// Sets the key of a new account, or of one that has none.
void Store::setKey(store::LogOn& logOn) {
    if (!logOn.mayMake)
        return;
    sqlite3* const opened = database.get();
    const bool isNew = logOn.account == store::noAccount;
    if (!(isNew ? Statement(opened, insertAccount, logOn.name.c_str(), std::span(logOn.key)).run()
                : Statement(opened, setAccountKey, logOn.account, std::span(logOn.key)).run()))
        return reportFailure(opened);
    if (isNew)
        logOn.account = sqlite3_last_insert_rowid(opened);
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

void Store::makeRoom() {
    sqlite3* const opened = database.get();
    const i64 pages = firstNumber(opened, "PRAGMA page_count") - firstNumber(opened, "PRAGMA freelist_count");
    if (pages * firstNumber(opened, "PRAGMA page_size") > fullAt &&
        !Statement(opened, forgetHiddenGhosts).run())
        reportFailure(opened);
}

void Store::perform(store::PostTime& post) {
    makeRoom();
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
