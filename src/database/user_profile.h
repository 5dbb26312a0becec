#pragma once

#include "core/maths/units.h"
#include "database/lap_records.h"

namespace corvanta {

// Which instruments the player sees.
struct HUDOptions {
    bool InMiles() const { return speedUnits == 1; }
    f32 SpeedFactor() const { return shownSpeedFactor(InMiles()); }  // from m/s

    // 0 or 1
    i32 position = 1;
    i32 positionFeed = 1;
    i32 lapCounter = 1;
    i32 lapTime = 1;
    i32 cornerIndicators = 1;
    i32 flags = 1;
    i32 mechanical = 1;

    i32 circuitMap = 2;  // 0 none, 1 fixed, 2 turning with the car
    i32 speedUnits = 0;  // 0 km/h, 1 mph
};
static_assert(sizeof(HUDOptions) == 36);

// How the player joins and hosts network games. Texts end with a NUL.
struct NetworkGameConfig {
    char logonName[32] = {};
    char logonPassword[32] = {};
    char gameName[32] = {};
    char gamePassword[32] = {};
    char welcomeMessage[96] = {};
    char preferredTeam[16] = {};
    char preferredTrack[16] = {};
    i32 configuration = 0;  // number of the console's network configuration
    u8 unused[252] = {};

    // The first logon also names the player's games, and gives them the welcome. Texts are cut to fit.
    void setLogon(StringRef name, StringRef password, StringRef welcome);
};
static_assert(sizeof(NetworkGameConfig) == 512 && offsetof(NetworkGameConfig, preferredTeam) == 224 &&
              offsetof(NetworkGameConfig, configuration) == 256);

struct ControllerSettings {
    struct Kind {
        i32 configuration = 0;
        i32 vibration = 0;      // 0 or 1
        i32 forceFeedback = 1;  // 0 or 1
        i32 sensitivity = 0;
    };
    static constexpr int kindCount = 3;

    i32 priority = 1;
    i32 current = 0;        // kind that the player has in hand
    Kind kinds[kindCount];  // as controllerKind numbers them
};
static_assert(sizeof(ControllerSettings) == 56);

// What belongs to the player and travels with his profile: a stored record.
struct UserProfile {
    static constexpr int trackCount = 18, lapCategories = 3, players = 4, classicCars = 5;

    char playerName[32] = {};
    NetworkGameConfig networkConfig;
    LapRecordTable bestLaps[trackCount][lapCategories];  // dry, light rain, heavy rain

    HUDOptions hud;
    i32 staticCockpitCam = 0;  // 0 or 1
    ControllerSettings controllers[players];

    // 0 or 1
    i32 rewardClassicCar[classicCars] = {};
    i32 rewardStreetCircuit = 0;
    i32 rewardAltIntro = 0;
    u32 unused = 0;

    void setPlayerName(StringRef name);  // its first 31 characters

    // The top ten of a track in a climate. A track that has no table here reads as empty and stores nothing.
    LapRecordTable bestLapsOf(int track, i32 climate) const;
    void storeBestLaps(int track, i32 climate,
                       LapRecordTable table);  // a row without a name gets the player's

    // To be called before a table of best laps changes: a new record holder earns the alternative intro.
    static void noteRecordChange(const LapRecordTable& before, const LapRecordTable& after);
};
static_assert(sizeof(UserProfile) == 26976 && offsetof(UserProfile, bestLaps) == 544 &&
              offsetof(UserProfile, hud) == 26680 && offsetof(UserProfile, controllers) == 26720 &&
              offsetof(UserProfile, rewardClassicCar) == 26944 &&
              offsetof(UserProfile, rewardAltIntro) == 26968);

}  // namespace corvanta
