#include "database/championship.h"

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <cstring>

#include "database/driver.h"
#include "database/standings.h"
#include "database/team.h"

namespace corvanta {

Championship g_Championship;

namespace {

template <class... Tables>
void clear(Tables&... tables) {
    (std::memset(tables, 0, sizeof tables), ...);
}

// A round's row of a table. A round outside the table is like one without entries.
template <class Row>
const Row& rowOf(const Row (&table)[Championship::maxRounds], int round) {
    static const Row none{};
    return round >= 0 && round < Championship::maxRounds ? table[round] : none;
}

// The driver whose position in a round is 0.
template <class Entries, class Positions>
HString firstOf(const Entries& entries, const Positions& positions) {
    const auto first = std::ranges::find(positions, 0);
    return first == std::end(positions) ? noName : entries[first - positions].driver;
}

template <class Records>
int slotIn(const Records& records, HString name, int slots) {
    const int index = records.GetIndex(name);
    return index < slots ? index : -1;
}

template <class Value, size_t slots>
int valueAt(const Value (&table)[slots], int slot, int withoutSlot) {
    return slot < 0 ? withoutSlot : table[slot];
}

template <class Records>
HString nameAt(const Records& records, int slot) {
    return slot >= 0 && slot < records.size() ? records[slot].name.hash() : noName;
}

void notRecorded(const char* what, const char* reason) {
    std::printf("Championship: %s is not recorded: %s\n", what, reason);
}

template <class Records>
void notRecorded(const Records& records, HString name, const char* reason) {
    const auto* const record = records.Find(name);
    notRecorded(record ? record->name.text : hash2String(name.value).text, reason);
}
constexpr const char* noPlace = "no place in the tables";

// Before the first round the standings follow this order.
template <class Records>
void seed(const Records& records, std::span<const HString> order, std::span<u8> initialOrder,
          std::span<u8> standings) {
    for (size_t place = 0; place < order.size(); ++place) {
        const int slot = slotIn(records, order[place], int(standings.size()));
        if (slot < 0)
            notRecorded(records, order[place], noPlace);
        else
            initialOrder[slot] = standings[slot] = u8(place);
    }
}

struct Contender {
    int slot;
    int points;
    const u8* places;
    int tieBreak;  // the lower one is ahead
};

bool isAhead(const Contender& a, const Contender& b) {
    if (a.points != b.points)
        return a.points > b.points;
    // Count-back: the first position that one of them reached more often
    const int difference = std::memcmp(a.places, b.places, Championship::maxEntries);
    return difference ? difference > 0 : a.tieBreak < b.tieBreak;
}

void rank(std::span<Contender> contenders, std::span<u8> standings) {
    std::ranges::fill(standings, Championship::notRanked);
    SortStandings(contenders, isAhead);
    u8 standing = 0;
    for (const Contender& contender : contenders)
        standings[contender.slot] = standing++;
}

}  // namespace

Championship::Championship() {
    std::ranges::fill(drivers, noName);
    std::ranges::fill(teams, noName);
    Reset();
}

void Championship::Reset() {
    initialised = roundInProgress = currentRound = numDrivers = numTeams = 0;
    clear(grid, finish, driverInitialOrder, driverPlaces, driverPoints, driverValues);
    clear(teamInitialOrder, teamPlaces, teamPoints, teamStanding);
    std::ranges::fill(driverStanding, notRanked);
}

void Championship::SetInitialOrder(std::span<const HString> driverOrder, std::span<const HString> teamOrder) {
    Reset();
    seed(g_Drivers, driverOrder, driverInitialOrder, driverStanding);
    seed(g_Teams, teamOrder, teamInitialOrder, teamStanding);
    initialised = 1;
}

void Championship::SetRoundEntries(std::span<const ChampionshipEntry> list) {
    if (!HasRoundLeft())
        return;
    if (list.size() > maxEntries) {
        notRecorded("what follows entry 20", noPlace);
        list = list.first(maxEntries);
    }
    ChampionshipEntry* next = entries[currentRound];
    for (const ChampionshipEntry& entry : list) {
        if (GetDriverSlot(entry.driver) < 0) {
            notRecorded(g_Drivers, entry.driver, noPlace);
            continue;
        }
        *next++ = entry;
        if (!HasDriver(entry.driver))
            drivers[numDrivers++] = entry.driver;
        if (GetTeamSlot(entry.team) < 0)
            notRecorded(g_Teams, entry.team, noPlace);
        else if (!HasTeam(entry.team))
            teams[numTeams++] = entry.team;
    }
    SortDrivers();
}

void Championship::SetGridPosition(HString driver, int position) {
    const int entry = EntryToRecord(driver, position);
    if (entry >= 0)
        grid[currentRound][entry] = u8(position);
}

void Championship::StartRound() {
    if (HasRoundLeft())
        roundInProgress = 1;
}

void Championship::AddResult(HString driver, int position, const ResultTime& time) {
    const int entry = EntryToRecord(driver, position);
    if (entry < 0)
        return;
    finish[currentRound][entry] = u8(position);
    raceTimes[currentRound][entry] = time;

    const int points = PointsForPosition(position);
    const int driverSlot = GetDriverSlot(driver);
    ++driverPlaces[driverSlot][position];
    driverPoints[driverSlot] += u8(points);

    const HString team = entries[currentRound][entry].team;
    const int teamSlot = GetTeamSlot(team);
    if (teamSlot < 0)
        return notRecorded(g_Teams, team, noPlace);
    ++teamPlaces[teamSlot][position];
    teamPoints[teamSlot] += u16(points);
}

void Championship::SetFastestLap(const FastestLap& lap) {
    if (HasRoundLeft())
        fastestLaps[currentRound] = lap;
}

void Championship::SetDriverValue(HString driver, i32 value) {
    const int slot = GetDriverSlot(driver);
    if (slot < 0)
        return notRecorded(g_Drivers, driver, noPlace);
    driverValues[slot] = value;
}

void Championship::EndRound() {
    if (!HasRoundLeft())
        return;
    roundInProgress = 0;
    ++currentRound;
    SortDrivers();
    SortTeams();
}

int Championship::GetDriverSlot(HString driver) const { return slotIn(g_Drivers, driver, driverSlots); }

int Championship::GetTeamSlot(HString team) const { return slotIn(g_Teams, team, teamSlots); }

HString Championship::GetDriverAtSlot(int slot) const { return nameAt(g_Drivers, slot); }

HString Championship::GetTeamAtSlot(int slot) const { return nameAt(g_Teams, slot); }

bool Championship::HasDriver(HString driver) const {
    return std::find(drivers, drivers + numDrivers, driver) != drivers + numDrivers;
}

bool Championship::HasTeam(HString team) const {
    return std::find(teams, teams + numTeams, team) != teams + numTeams;
}

bool Championship::HasDriverInRound(int round, HString driver) const { return FindEntry(round, driver) >= 0; }

int Championship::GetEntryIndex(int round, HString driver) const {
    return std::max(FindEntry(round, driver), 0);
}

HString Championship::GetTeamOfDriver(int round, HString driver) const {
    const int entry = FindEntry(round, driver);
    return entry < 0 ? StringRef("-").hash() : rowOf(entries, round)[entry].team;
}

void Championship::GetTeammates(int round, HString team, HString* first, HString* second) const {
    HString* next = first;
    for (const ChampionshipEntry& entry : rowOf(entries, round)) {
        if (entry.team == team) {
            *next = entry.driver;
            next = second;
        }
    }
}

int Championship::GetGridPosition(int round, HString driver) const {
    return rowOf(grid, round)[GetEntryIndex(round, driver)];
}

int Championship::GetFinishPosition(int round, HString driver) const {
    return rowOf(finish, round)[GetEntryIndex(round, driver)];
}

int Championship::GetRoundPoints(int round, HString driver) const {
    return PointsForPosition(GetFinishPosition(round, driver));
}

ResultTime Championship::GetRaceTime(int round, HString driver) const {
    return rowOf(raceTimes, round)[GetEntryIndex(round, driver)];
}

FastestLap Championship::GetFastestLap(int round) const { return rowOf(fastestLaps, round); }

HString Championship::GetWinner(int round) const {
    return firstOf(rowOf(entries, round), rowOf(finish, round));
}

HString Championship::GetPoleSitter(int round) const {
    return firstOf(rowOf(entries, round), rowOf(grid, round));
}

HString Championship::GetWinningTeam(int round) const { return GetTeamOfDriver(round, GetWinner(round)); }

int Championship::GetDriverPoints(HString driver) const {
    return valueAt(driverPoints, GetDriverSlot(driver), 0);
}

int Championship::GetDriverStanding(HString driver) const {
    return valueAt(driverStanding, GetDriverSlot(driver), notRanked);
}

i32 Championship::GetDriverValue(HString driver) const {
    return valueAt(driverValues, GetDriverSlot(driver), 0);
}

int Championship::GetTeamPoints(HString team) const { return valueAt(teamPoints, GetTeamSlot(team), 0); }

int Championship::GetTeamStanding(HString team) const {
    return valueAt(teamStanding, GetTeamSlot(team), notRanked);
}

HString Championship::GetDriverAtStanding(int standing) const {
    const auto slot = std::ranges::find(driverStanding, standing);
    return slot == std::end(driverStanding) ? noName : GetDriverAtSlot(int(slot - driverStanding));
}

HString Championship::GetTeamAtStanding(int standing) const {
    const u8* const end = teamStanding + numTeams;
    const u8* const slot = std::find(teamStanding, end, standing);
    return slot == end ? noName : GetTeamAtSlot(int(slot - teamStanding));
}

int Championship::FindEntry(int round, HString driver) const {
    const auto& list = rowOf(entries, round);
    const auto found = std::ranges::find(list, driver, &ChampionshipEntry::driver);
    return found == std::end(list) ? -1 : int(found - list);
}

int Championship::EntryToRecord(HString driver, int position) const {
    if (!HasRoundLeft())
        return -1;
    const int entry = FindEntry(GetCurrentRound(), driver);
    const char* const fault = GetDriverSlot(driver) < 0                ? noPlace
                              : entry < 0                              ? "no entry in this round"
                              : position < 0 || position >= maxEntries ? "no such position"
                                                                       : nullptr;
    if (!fault)
        return entry;
    notRecorded(g_Drivers, driver, fault);
    return -1;
}

bool Championship::HasRoundLeft() const {
    if (currentRound < maxRounds)
        return true;
    notRecorded("round 19", noPlace);
    return false;
}

void Championship::SortDrivers() {
    Contender contenders[driverSlots];
    for (u32 i = 0; i < numDrivers; ++i) {
        const int slot = GetDriverSlot(drivers[i]);
        const int firstEntry = FindEntry(0, drivers[i]);
        const int tieBreak = currentRound == 0 ? driverInitialOrder[slot]
                             : firstEntry < 0  ? maxEntries
                                               : firstEntry;
        contenders[i] = {slot, driverPoints[slot], driverPlaces[slot], tieBreak};
    }
    rank({contenders, numDrivers}, driverStanding);
}

void Championship::SortTeams() {
    Contender contenders[teamSlots];
    for (u32 i = 0; i < numTeams; ++i) {
        const int slot = GetTeamSlot(teams[i]);
        contenders[i] = {slot, teamPoints[slot], teamPlaces[slot], teamInitialOrder[slot]};
    }
    rank({contenders, numTeams}, teamStanding);
}

const char* Championship::FindFault() const {
    // Every name must be that of a record with a slot, and must appear only once.
    const auto areListedOnce = [](std::span<const HString> names, auto slotOf) {
        u32 taken = 0;
        for (const HString name : names) {
            const int slot = slotOf(name);
            if (slot < 0 || taken & 1u << slot)
                return false;
            taken |= 1u << slot;
        }
        return true;
    };
    const auto arePositions = [](std::span<const u8> values) {
        return std::ranges::all_of(values, [](u8 value) { return value < maxEntries; });
    };

    if (currentRound > maxRounds)
        return "more than 18 rounds";
    if (numDrivers > driverSlots)
        return "more than 21 drivers";
    if (numTeams > teamSlots)
        return "more than 10 teams";
    if (!areListedOnce({drivers, numDrivers}, [this](HString driver) { return GetDriverSlot(driver); }))
        return "a driver who is unknown or listed twice";
    if (!areListedOnce({teams, numTeams}, [this](HString team) { return GetTeamSlot(team); }))
        return "a team that is unknown or listed twice";
    if (!arePositions({grid[0], sizeof grid}))
        return "a grid position after the 20th";
    if (!arePositions({finish[0], sizeof finish}))
        return "a finishing position after the 20th";
    return nullptr;
}

bool Championship::ReadImage(Input& image) {
    static_assert(offsetof(Championship, driverInitialOrder) == 144);
    static_assert(offsetof(Championship, entries) == 176);
    static_assert(offsetof(Championship, fastestLaps) == 3056);
    static_assert(offsetof(Championship, raceTimes) == 3920);
    static_assert(offsetof(Championship, driverStanding) == 7241);
    static_assert(offsetof(Championship, teamStanding) == 7482);
    static_assert(offsetof(Championship, lookUps) == 7576);

    Championship stored;
    const bool whole = image.read(&stored, sizeof stored) == sizeof stored;
    stored.lookUps = {};
    if (const char* const fault = whole ? stored.FindFault() : "the image is too short") {
        std::printf("%s: the standings are refused: %s\n", image.describe().text, fault);
        return false;
    }
    *this = stored;
    return true;
}

void Championship::WriteImage(Output& image) const { image.write(this, sizeof *this); }

}  // namespace corvanta
