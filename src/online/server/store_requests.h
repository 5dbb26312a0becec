#pragma once

#include <string>
#include <variant>
#include <vector>

#include "online/protocol/messages.h"
#include "platform/link.h"

// What the server's rules ask of the store. Each job comes back with its answer filled in, in the order of
// asking.
namespace corvanta::store {

using AccountId = i64;
constexpr AccountId noAccount = 0;

// Times are only compared on the same track at the same frame rate.
struct Course {
    u32 track = 0;
    u8 frameRate = 0;
    bool operator==(const Course&) const = default;
};

struct LogOn {
    enum class Outcome { Known, Made, WrongPassword, Refused };

    protocol::Name name = {};  // comes back as the account spells it
    protocol::AccountKey key = {};
    bool mayMake = false;  // an account, or a key for an account that has none
    u32 address = 0;
    Outcome outcome = Outcome::Refused;
    AccountId account = noAccount;
};

// A guest's name is neither an account's nor one of `taken`.
struct NameGuest {
    protocol::Name name = {};
    std::vector<protocol::Name> taken = {};
};

struct ListTimes {
    Course course = {};
    protocol::BestTimes times = {};
};

struct FindBest {
    Course course = {};
    bool withGhost = false;
    protocol::BestTime best = {};
    std::vector<u8> ghost = {};
};

struct PostTime {
    Course course = {};
    AccountId account = noAccount;
    protocol::BestTime time = {};
    std::vector<u8> ghost = {};
    bool stored = false;
    bool isWorldBest = false;
};

struct Job {
    platform::net::PeerId peer = 0;
    std::variant<LogOn, NameGuest, ListTimes, FindBest, PostTime> task = {};
};

bool isSameName(const protocol::Name& one, const protocol::Name& other);  // ignoring case

// The name with a number at its end, cut if the number needs the room.
template <size_t capacity>
protocol::Text<capacity> numbered(const protocol::Text<capacity>& name, int number) {
    const std::string digits = std::to_string(number);
    return std::string_view(std::string(name.view().substr(0, capacity - digits.size())) + digits);
}

}  // namespace corvanta::store
