#pragma once

#include <memory>

#include "online/server/store_requests.h"

struct sqlite3;

namespace corvanta {

// Accounts, and their best times with ghosts, in an SQLite file. Its jobs take long: see StoreThread.
class Store {
public:
    // In a file larger than this, only the ghosts of the best times are kept.
    explicit Store(i64 fullAtBytes = 64 << 20) : fullAt(fullAtBytes) {}

    bool open(const std::string& path);  // makes a missing file, and leaves a damaged one as it is
    void work(store::Job& job);

private:
    void perform(store::LogOn& logOn);
    void perform(store::NameGuest& guest);
    void perform(store::ListTimes& list);
    void perform(store::FindBest& find);
    void perform(store::PostTime& post);
    void setKey(store::LogOn& logOn);
    void makeRoom();

    struct Closer {
        void operator()(sqlite3* database) const;
    };

    const i64 fullAt;
    std::unique_ptr<sqlite3, Closer> database;
};

}  // namespace corvanta
