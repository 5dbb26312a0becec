#pragma once

#include "platform/types.h"

namespace corvanta {

// Scripts know sessions, overlay modes and commands by their numbers.
enum class Session : i32 {
    None = -1,
    FridayTest,  // of the AI cars, only Friday testers take part
    FridayFirst,
    FridaySecond,
    SaturdayFirst,
    SaturdaySecond,
    Qualifying,
    Race
};

// Which of the scripts' screens the mode asks for.
enum class OverlayMode : i32 { None, MainScreen, SessionMonitor, TestDrive };

// What the scripts' screens ask of the mode.
enum class WeekendCommand : i32 {
    Quit = 3,
    FirstSession = 4,  // and one for each session that follows
    Race = 10,
    SkipRace,
    QuitSession,
    StrategyReady,
    CarSetupReady,
    LeaveGarage,
    Spare,  // a button sends it; no mode has a use for it
    AdvanceTime,
    SkipToPlayer,
    MonitorStart,
    MonitorStop,
};

constexpr bool IsPractice(Session session) {
    return session > Session::None && session < Session::Qualifying;
}

// The progress of a race weekend. A test drive keeps only the overlay mode.
struct WeekendState {
    static constexpr const char* name = "RWKDataState";

    Session session = Session::FridayTest;
    u32 sessionFinished = 0;
    u32 playerFinished = 0;  // the player can't go out again in this session
    u32 strategyAvailable = 0;
    f32 timeRemaining = 0;  // s
    OverlayMode overlayMode = OverlayMode::None;
    u32 canAdvanceTime = 0;
    u32 qualificationDone = 0;  // it has at least begun, or has been made up
    u32 waitingForPlayer = 0;   // it is the player's turn to qualify
    u32 roundsComplete = 0;     // of the qualifying's two
};
static_assert(sizeof(WeekendState) == 40);

}  // namespace corvanta
