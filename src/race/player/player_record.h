#pragma once

#include <cstddef>

#include "platform/types.h"

namespace corvanta {

// What a player is doing, which tells his view what to show. The numbers in between belong to the cameras.
enum class ControlMode : i32 {
    Watching = 0,  // through the television cameras
    Results = 1,   // also game over, and the winner's screen
    Driving = 3,
    MonitorStopped = 6,
};

// The public part of a player, published under his name, such as "player0".
struct PlayerRecord {
    static constexpr f32 noGap = -1;

    i32 controlledCar = 0;  // its number; 0 none
    u32 controlFlag = 0;    // he has taken control of the car: see CarDriver
    u32 lookBack = 0;
    ControlMode controlMode = ControlMode::Driving;
    i32 hudMeter = 0;      // the arcade meter, 0 to 100
    u32 inputEnabled = 0;  // he has control; only then is the HUD drawn
    u32 inputAllowed = 1;  // his controller is read
    u32 reservedA = 0;
    i32 viewedCar = 0;                        // its number; 0 none
    f32 gapBehind = noGap, gapAhead = noGap;  // s, of the viewed car at its last timing line
    u32 reservedB[2] = {};
};
static_assert(offsetof(PlayerRecord, inputEnabled) == 20 && offsetof(PlayerRecord, viewedCar) == 32 &&
              sizeof(PlayerRecord) == 52);

}  // namespace corvanta
