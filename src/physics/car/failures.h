#pragma once

#include "platform/types.h"

namespace corvanta {

constexpr int failureKindCount = 31;

// What can fail, a bit each. Failures of wheels and gears take a row of bits each, which the functions below
// give.
enum Failures : u32 {
    EndOfRun = 0x1,
    EngineStopped = 0x2,
    Misfire = 0x4,
    EngineFailure = 0x8,  // flames and smoke
    DriveShaftBroken = 0x10,
    TractionControlLost = 0x1000000,
    AntiLockLost = 0x2000000,
    HeavySteering = 0x4000000,
    ClutchSlips = 0x8000000,
    SensorLost = 0x10000000,
    FuelPressureLost = 0x20000000,
    OilPressureLost = 0x40000000,
};
constexpr u32 brakeFailureOf(int wheel) { return 0x20u << wheel; }
constexpr u32 bearingFailureOf(int wheel) { return 0x200u << wheel; }
constexpr u32 punctureOf(int wheel) { return 0x2000u << wheel; }
constexpr u32 gearFailureOf(int gear) { return 0x10000u << gear; }  // 1 to 7

constexpr u32 allFailures = 0x7fffffff;
constexpr u32 brakeFailures = 0x1e0, bearingFailures = 0x1e00, punctures = 0x1e000;
constexpr u32 driveLosses = DriveShaftBroken | bearingFailures | FuelPressureLost | OilPressureLost;
constexpr u32 runEnders = EndOfRun | driveLosses;

}  // namespace corvanta
