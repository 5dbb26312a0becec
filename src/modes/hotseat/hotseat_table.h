#pragma once

#include <algorithm>
#include <span>

#include "world/server_options.h"

namespace corvanta {

struct HotseatQualifyingEntry {
    enum Kind : u32 { Empty, Timed, Untimed };

    f32 time = 9999999;  // s; an untimed entry has 999999 and the player's index
    u32 carNumber = 0;
    u32 player = 0;  // from 0, in the order of the runs
    Kind kind = Empty;
};

// The result of a hot seat's qualifying: players with a time, the fastest first, then players without one.
struct HotseatQualifyingTable {
    static constexpr const char* name = "hotseatqualresults";

    std::span<const HotseatQualifyingEntry> Entries() const {
        return {entries, size_t(std::clamp(i32(count), 0, i32(std::size(entries))))};
    }

    u32 count = 0;
    HotseatQualifyingEntry entries[ServerOptions::maxPlayers];
};
static_assert(sizeof(HotseatQualifyingTable) == 68);

}  // namespace corvanta
