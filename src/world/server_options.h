#pragma once

#include "core/streams/input.h"
#include "core/streams/output.h"

namespace corvanta {

// The options of a game: its track, its rules and who takes part. Saved races and replays begin with this
// record, byte for byte. A member has the name of the element of an options document that sets it.
struct ServerOptions {
    struct Entry {
        char carName[8] = {};     // "car00" to "car19", its place on the grid
        HString team = noName;    // hash of the name
        HString driver = noName;  // hash of the id
        u16 studio = 0;           // shown with the studio's unpainted body
        u16 playerDrives = 0;

        void NameAfterSlot(int slot);
    };
    static constexpr int maxEntries = 20, maxPlayers = 4;

    u8 hosts : 1 = 0;  // set in the options that the host of a network game publishes
    u8 notTimeAttack : 1 = 0;
    u8 framerate : 6 = 50;  // Hz, 50 or 60
    u8 unusedA[3] = {};

    u32 overrideFrontend : 1 = 0;
    u32 forceAIControl : 1 = 0;
    u32 singleStepSimulator : 1 = 0;
    u32 maxCars : 5 = 0;
    u32 unusedB : 24 = 0;

    u16 laps = 12;
    u16 paddingA = 0;
    i32 arcade = 0;  // 1 in an arcade game
    i32 climate = 1;
    i32 weatherSteps = 1;  // of the forecast: 7 in a race weekend
    i32 forceClimate = 1;
    f32 timeLimit = 100000;  // seconds
    f32 raceDistance = 1;    // of the full distance
    f32 scaleFailures = 1;

    u32 fuelUsage : 1 = 0;
    u32 tyreWear : 1 = 0;
    u32 tyreHeating : 1 = 0;
    u32 brakeWear : 1 = 0;
    u32 brakeAssistant : 1 = 0;
    u32 brakeHeating : 1 = 0;
    u32 engineHeating : 1 = 0;
    u32 pitLimiter : 1 = 0;
    u32 launchControl : 1 = 0;
    u32 rules : 1 = 0;
    u32 rulesRetire : 1 = 0;  // breaking the rules may end a car's race
    u32 damage : 1 = 0;
    u32 damageRetire : 1 = 0;
    u32 failures : 1 = 0;
    u32 failuresRetire : 1 = 0;
    u32 antiLock : 2 = 0;  // 0 to 3
    u32 unusedC : 15 = 0;

    u32 gearbox[maxPlayers] = {};  // 0 automatic
    u32 difficulty : 4 = 1;
    u32 aiDifficulty : 4 = 1;
    u32 unusedD : 24 = 0;
    HString track = noName;  // hash of the name

    Entry drivers[maxEntries];             // in the order of the grid
    u8 playerControlled[maxPlayers] = {};  // index of each player's car
    u8 carCount = 0;
    u8 playerCount = 0;
    u8 gameByte = 0;
    u8 paddingB = 0;

    ServerOptions() = default;
    ServerOptions(const ServerOptions&) = default;

    // Reads an options document, <Server><Laps>5</Laps>...</Server>. Elements that it lacks keep their
    // defaults. The frame rate, the laps and the numbers of cars and players are brought into range.
    explicit ServerOptions(StringRef path);

    ServerOptions& operator=(const ServerOptions& source);  // without `unusedA` and the padding

    void SetDefaults();        // of the rules; who takes part stays
    void SetRealism(bool on);  // fuel, wear, heat, rules, damage and failures, and that they can end a race

    // Ensures at least one lap, at most 20 cars and at most 4 players, each with a car whose entry says that
    // a player drives it.
    void BringIntoRange();

    // False, and nothing changes, when the record is cut short or names cars that can't exist.
    bool ReadFromStream(Input& stream);
    void WriteToStream(Output& stream) const;

    const char* FindFault() const;  // null when there is none
};
static_assert(sizeof(ServerOptions::Entry) == 20 && sizeof(ServerOptions) == 476);

inline ServerOptions g_ServerOptions;  // for the next local game; its mode takes a copy

}  // namespace corvanta
