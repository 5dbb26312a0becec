#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "database/arcade_season.h"
#include "database/game_options.h"
#include "database/user_profile.h"
#include "physics/parameters/driver_setup.h"

// All that the game keeps on a card. A profile, a replay and a ghost each have a directory with one data
// file; the other kinds are slots inside a profile's file. A record has the same stamp at both ends, and
// never 0.
namespace corvanta {

enum class SaveKind : i32 {  // scripts know the numbers
    None = 0,
    Replay = 4,
    Ghost = 8,
    CarSetup = 16,
    ArcadeSeason = 512,
    SimulationSeason = 513,
    RaceWeekend = 514,
    Career = 515,
    Challenge = 516,
    InGame = 518,
    Profile = 1026,
};

// The time of writing, in ms since the program's start; or more, to exceed the stamps of all older saves.
using Stamp = u64;

struct SaveHeader {
    static constexpr u64 currentVersion = 10;

    Stamp stamp = 0;
    u64 version = currentVersion;
    char name[32] = {};
};
static_assert(sizeof(SaveHeader) == 48);

// The head of a profile's file: its name, and what its slots are called.
struct ProfileInfo {
    bool isLoaded() const { return header.stamp != 0 && header.stamp == closingStamp; }
    bool textsEnd() const;
    static int slotCount(SaveKind kind);
    std::span<char> slotName(SaveKind kind, int index);  // its field; the index counts from 0

    SaveHeader header;
    char arcadeSeasons[8][32] = {};
    char simulationSeasons[8][32] = {};
    char raceWeekends[8][32] = {};
    char challenges[8][32] = {};
    char carSetups[40][32] = {};
    char careers[8][101] = {};
    char inGame[1][32] = {};
    Stamp closingStamp = 1;
};
static_assert(sizeof(ProfileInfo) == 3200 && offsetof(ProfileInfo, careers) == 2352);

template <class Contents>
struct Stamped {
    Stamp stamp = 0;
    Contents contents;
    Stamp closingStamp = 0;
};

struct ProfileContents {
    static constexpr Stamp stampLead = 100;  // added to the stamp of the file's head

    GameOptions options{false};
    UserProfile profile;
};
using ProfileRecord = Stamped<ProfileContents>;  // behind the ProfileInfo
static_assert(sizeof(ProfileRecord) == 27248);

using ArcadeSeasonRecord = Stamped<ArcadeSeasonInfo>;
using RaceWeekendRecord = Stamped<char[2048]>;  // the mode's state
using CareerRecord = Stamped<char[26624]>;      // the career's image
static_assert(sizeof(ArcadeSeasonRecord) == 632 && sizeof(RaceWeekendRecord) == 2064 &&
              sizeof(CareerRecord) == 26640);

struct SeasonPlayer {
    i32 track = 0;
    i32 player = 0;
    i32 gridSlot = 0;
    char team[32] = {};
    char driver[32] = {};
    GameOptions options{false};
    u32 unused = 0;
};
struct SimulationSeason {
    Stamped<SeasonPlayer> player;
    char state[17408] = {};  // the mode's state
};
using SimulationSeasonRecord = Stamped<SimulationSeason>;
static_assert(sizeof(SimulationSeasonRecord) == 17776 && sizeof(Stamped<SeasonPlayer>) == 352);

struct CarSetup {
    i32 gearCount = 0;
    DriverSetup setup;
};
using CarSetupRecord = Stamped<CarSetup>;
static_assert(sizeof(CarSetupRecord) == 208);

struct InGameRecord {
    Stamp stamp = 0;
    Stamp closingStamp = 0;
    u32 marker = 227860;
    i32 mode = 0;
    i32 track = 0;
    char state[228884] = {};  // the mode's state
};
static_assert(sizeof(InGameRecord) == 228912);

struct ReplayFile {
    SaveHeader header;
    Stamp commits[2] = {};  // equal once the replay is whole
    u32 size = 0;
    i32 mode = 0;
    char replay[204784] = {};
    Stamp closingStamp = 0;
};
static_assert(sizeof(ReplayFile) == 204864 && offsetof(ReplayFile, replay) == 72);

struct GhostConditions {
    bool operator==(const GhostConditions&) const = default;

    i32 climate = 0;
    i32 track = 0;
};
struct GhostFile {
    SaveHeader header;
    GhostConditions conditions;
    char ghost[40960] = {};
    Stamp closingStamp = 0;
};
static_assert(sizeof(GhostFile) == 41024 && offsetof(GhostFile, ghost) == 56);

constexpr int profileFileSize = 644768;

// A kind of save with a directory of its own.
struct DirectoryKind {
    int directorySize() const;  // bytes of the card, with the icon

    SaveKind kind;
    char letter;  // behind the region's prefix in the directory's name
    const char* title;
    const char* iconSource;
    int fileSize;
    int closingStampAt;
};
inline constexpr DirectoryKind directoryKinds[] = {
    {SaveKind::Profile, 'P', "PROFILE ", "icons/profile.ico", profileFileSize,
     offsetof(ProfileInfo, closingStamp)},
    {SaveKind::Ghost, 'G', "GHOST ", "icons/ghost.ico", sizeof(GhostFile), offsetof(GhostFile, closingStamp)},
    {SaveKind::Replay, 'R', "REPLAY ", "icons/replay.ico", sizeof(ReplayFile),
     offsetof(ReplayFile, closingStamp)},
};
const DirectoryKind* findDirectoryKind(SaveKind kind);  // null for kinds without a directory
StringRef saveDirectoryPrefix();                        // of the disc's region: 12 characters
constexpr int cardIconSize = 12246;

struct SlotPlace {
    int offset, size;
};
std::optional<SlotPlace> findSlot(SaveKind kind, int slot);  // in a profile's file; slots count from 1

}  // namespace corvanta
