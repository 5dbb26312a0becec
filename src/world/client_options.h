#pragma once

#include "world/controller_entry.h"

namespace corvanta {

// The scripts' constants mode_none to mode_pod_demo.
enum class GameKind : i32 {
    None,
    Arcade1P,
    Arcade1PSeason,
    Arcade2P,
    Arcade2PDuel,
    Custom1P,
    Custom2P,
    RaceWeekend,
    RaceWeekendSeason,
    RaceWeekendCareer,
    Spectator,
    Hotseat,
    TimeAttack,
    TimeAttackMultiplayer,
    Demonstration,
    TestDrive,
    Tutorial,
    CareerSingleLapTurns,
    CareerMultiLapTurn,
    CareerLoad,
    NetTimeAttack,
    NetSimulation,
    NetArcade,
    NetRaceWeekend,
    PodDemo
};

bool IsArcade(GameKind kind);
bool IsTimeAttack(GameKind kind);
bool IsRaceWeekend(GameKind kind);  // on this machine alone
bool IsWatched(GameKind kind);      // nobody drives
bool IsSplitScreen(GameKind kind);  // two players share the display
bool IsNetworkGame(GameKind kind);

enum class MultiplayerStyle : u32 { None, Race, TimeAttack };

// What the code that shows a game needs to know about the local players and the display.
struct ClientOptions {
    static constexpr int maxPlayers = 4;

    void SetKind(GameKind newKind);  // and all that follows from it

    ControllerEntry players[maxPlayers] = {{StringRef("pad(0/0)").hash()}, {StringRef("pad(1/0)").hash()}};
    f32 raceDistance = 0;  // of the full distance
    bool widescreen = false;
    i32 language = 0;
    f32 pitCommentaryVolume = 1;
    bool cockpitModel = true;  // the player's cameras may show the cockpit and its visor

    GameKind kind = GameKind::None;
    MultiplayerStyle multiplayerStyle = MultiplayerStyle::None;
    bool arcade = false;
    bool notTimeAttack = false;
    bool offlineSolo = true;    // one view and no network: the player's engine has its detailed sound
    bool fullLandscape = true;  // the landscape is drawn in mode 2, else in mode 0
};

inline ClientOptions g_ClientOptions;  // for the next game; its session takes a copy

}  // namespace corvanta
