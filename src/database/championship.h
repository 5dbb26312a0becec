#pragma once

#include <span>

#include "core/streams/input.h"
#include "core/streams/output.h"

namespace corvanta {

struct ChampionshipEntry {
    HString driver = noName, team = noName;
};

struct FastestLap {
    f32 time = 0;  // s
    HString driver = noName;
};

// How a car ended its race.
struct ResultTime {
    enum Kind : u32 { finished, lapped, retired, disqualified };

    Kind kind = finished;
    union {
        f32 seconds = 0;  // of the race, when it finished
        u32 laps;         // driven, in all other cases
    };
};
static_assert(sizeof(ResultTime) == 8);

// The standings of a season: up to 18 rounds with up to 20 cars each. Positions, grid places and standings
// count from 0. Drivers and teams are named by hash; the first 21 drivers and the first 10 teams of the
// databases have a slot in the tables. What has no place in the tables is not recorded, and the console
// says so.
//
// A round: SetRoundEntries, SetGridPosition for every car, StartRound, AddResult for every car,
// SetFastestLap, EndRound.
class Championship {
public:
    static constexpr int maxRounds = 18, maxEntries = 20, driverSlots = 21, teamSlots = 10;
    static constexpr int notRanked = 100;

    Championship();

    void Reset();  // old entries, times and fastest laps stay
    void SetInitialOrder(std::span<const HString> drivers, std::span<const HString> teams);

    void SetRoundEntries(std::span<const ChampionshipEntry> entries);
    void SetGridPosition(HString driver, int position);
    void StartRound();
    void AddResult(HString driver, int position, const ResultTime& time);
    void SetFastestLap(const FastestLap& lap);
    void SetDriverValue(HString driver, i32 value);  // kept for the caller
    void EndRound();                                 // also ranks drivers and teams

    int GetNumDrivers() const { return int(numDrivers); }  // those that have entered a round
    int GetNumTeams() const { return int(numTeams); }
    int GetCurrentRound() const { return int(currentRound); }  // rounds completed
    static int GetEntriesPerRound() { return maxEntries; }

    int GetDriverSlot(HString driver) const;  // -1 when there is none
    int GetTeamSlot(HString team) const;
    HString GetDriverAtSlot(int slot) const;
    HString GetTeamAtSlot(int slot) const;
    bool HasDriver(HString driver) const;
    bool HasTeam(HString team) const;

    // The values of a round. A driver without an entry gets those of entry 0.
    bool HasDriverInRound(int round, HString driver) const;
    int GetEntryIndex(int round, HString driver) const;
    HString GetTeamOfDriver(int round, HString driver) const;  // "-" when there is none
    void GetTeammates(int round, HString team, HString* first, HString* second) const;  // untouched if none
    int GetGridPosition(int round, HString driver) const;
    int GetFinishPosition(int round, HString driver) const;
    int GetRoundPoints(int round, HString driver) const;
    ResultTime GetRaceTime(int round, HString driver) const;
    FastestLap GetFastestLap(int round) const;
    HString GetWinner(int round) const;  // before the results are in, the driver of entry 0
    HString GetPoleSitter(int round) const;
    HString GetWinningTeam(int round) const;

    // The values of the season
    int GetDriverPoints(HString driver) const;
    int GetDriverStanding(HString driver) const;
    i32 GetDriverValue(HString driver) const;
    int GetTeamPoints(HString team) const;
    int GetTeamStanding(HString team) const;
    HString GetDriverAtStanding(int standing) const;  // the empty name when there is none
    HString GetTeamAtStanding(int standing) const;

    // False, and nothing changes, when the image is cut short or holds impossible values.
    bool ReadImage(Input& image);
    void WriteImage(Output& image) const;

private:
    // Images have room for the last look-ups, but always say that there were none.
    struct LookUps {
        HString slotOf = StringRef("NOTADRIVER").hash();
        i32 slot = -1;
        HString entryOf = slotOf;
        i32 round = 0, entry = -1;
    };

    int FindEntry(int round, HString driver) const;         // -1 when there is none
    int EntryToRecord(HString driver, int position) const;  // in this round; -1 if it can't be recorded
    bool HasRoundLeft() const;
    void SortDrivers();
    void SortTeams();
    const char* FindFault() const;  // null when there is none

    // An image is this object byte for byte.
    u32 initialised = 0;
    u32 roundInProgress = 0;
    u32 currentRound = 0;
    u32 numDrivers = 0;
    u32 numTeams = 0;
    HString drivers[driverSlots];  // in the order of their first entry
    HString teams[teamSlots];
    u8 driverInitialOrder[driverSlots] = {};
    u8 teamInitialOrder[teamSlots] = {};
    [[maybe_unused]] u8 reserved = 0;

    ChampionshipEntry entries[maxRounds][maxEntries];
    FastestLap fastestLaps[maxRounds];
    u8 grid[maxRounds][maxEntries] = {};
    u8 finish[maxRounds][maxEntries] = {};
    ResultTime raceTimes[maxRounds][maxEntries];

    u8 driverPlaces[driverSlots][maxEntries] = {};  // how often each driver finished in each position
    u8 driverPoints[driverSlots] = {};
    u8 driverStanding[driverSlots] = {};
    u16 teamPoints[teamSlots] = {};
    u8 teamPlaces[teamSlots][maxEntries] = {};
    u8 teamStanding[teamSlots] = {};
    i32 driverValues[driverSlots] = {};

    LookUps lookUps;
};
static_assert(sizeof(Championship) == 7596);
extern Championship g_Championship;

}  // namespace corvanta
