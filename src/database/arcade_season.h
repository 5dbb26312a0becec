#pragma once

#include <cstddef>

#include "core/streams/input.h"
#include "core/streams/output.h"

namespace corvanta {

class GameConfig;

struct ArcadeRankRow {
    HString driver;
    u32 points = 0;
};

// Standings of an arcade season, best first. Rows past `count` are empty.
struct ArcadeRankTable {
    static constexpr u32 maxRows = 20;

    u32 count = 0;
    ArcadeRankRow rows[maxRows];
};

// A run of arcade races over all tracks in their order: a stored record, published so that the races can
// write their first eight drivers into it.
struct ArcadeSeasonInfo {
    static constexpr const char* name = "ArcadeSeasonInfo";

    static constexpr u32 maxRaces = 19, scoringPlaces = 8;

    HString results[maxRaces][scoringPlaces];  // drivers, by race and place
    u32 round = 0;                             // current race, and index of its track
    i32 playerDriver = 0;                      // index of the player's driver

    void NextRound(GameConfig& config);      // also sets the track, and the first player's driver and team
    void SetPlayerDriver(StringRef driver);  // an unknown name changes nothing
    void ForgetFromRoundOn();  // the results of an earlier season, of this race and the later ones
    ArcadeRankTable BuildRankTable() const;

    // False, and nothing changes, when the image is cut short or holds impossible values.
    bool ReadImage(Input& image);
    void WriteImage(Output& image) const;
};
static_assert(sizeof(ArcadeSeasonInfo) == 616 && offsetof(ArcadeSeasonInfo, round) == 608);

}  // namespace corvanta
