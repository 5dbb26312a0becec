#pragma once

#include <deque>

#include "platform/types.h"

namespace corvanta {

// How often an address may guess a password or make an account. Times are real microseconds, and never go
// back.
class LogonLimits {
public:
    bool mayTry(u32 address, u64 now) { return waits.count(address, now) == 0; }
    bool mayMakeAccount(u32 address, u64 now) { return accounts.count(address, now) < maxAccounts; }

    void noteWrongPassword(u32 address, u64 now);
    void noteAccount(u32 address, u64 now) { accounts.add(address, now); }

private:
    static constexpr u64 minute = 60'000'000;
    static constexpr size_t maxWrongPasswords = 5, maxAccounts = 5;

    // What addresses have done within the last `span`.
    class Recent {
    public:
        explicit Recent(u64 microseconds) : span(microseconds) {}
        void add(u32 address, u64 now) { deeds.push_back({address, now}); }
        size_t count(u32 address, u64 now);

    private:
        struct Deed {
            u32 address;
            u64 time;
        };
        u64 span;
        std::deque<Deed> deeds;
    };

    Recent wrongPasswords{minute}, waits{minute}, accounts{60 * minute};
};

}  // namespace corvanta
