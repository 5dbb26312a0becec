#pragma once

#include <algorithm>

#include "platform/types.h"

namespace corvanta {

// How a car is driven in one step, by a player, the AI or a recording.
struct CarControlBlock {
    enum Buttons : u32 {
        GearUp = 0x1,
        GearDown = 0x2,
        AdjustUp = 0x4,  // the brake bias or the traction control
        AdjustDown = 0x8,
        PitRequest = 0x20,
        LookBack = 0x40,
        Pause = 0x80,
        ViewAhead = 0x100,  // the car ahead in the race
        ViewBehind = 0x200,
        ViewNext = 0x400,  // the next car on the track
        ViewPrevious = 0x800,
        ChangeCamera = 0x4000,
        ByAI = 0x80000,  // set in the AI's blocks
        OtherAdjustment = 0x800000,
        Accept = 0x20000000,
        ControllerMissing = 0x40000000,
        AnyButton = 0x80000000,
    };
    // The buttons that act on the player's car.
    static constexpr u32 playersButtons =
        GearUp | GearDown | AdjustUp | AdjustDown | PitRequest | OtherAdjustment;
    static constexpr int fullPedal = 127, fullLock = 15000;

    bool operator==(const CarControlBlock&) const = default;

    // Shares of full pedal travel, and of full lock from -1 left to 1 right. Anything beyond counts as full.
    f32 Throttle() const { return std::min(f32(throttle) / fullPedal, 1.0f); }
    f32 Brake() const { return std::min(f32(brake) / fullPedal, 1.0f); }
    f32 Steering() const { return std::clamp(f32(steering) / fullLock, -1.0f, 1.0f); }
    void SetThrottle(f32 share) { throttle = u8(std::clamp(share, 0.0f, 1.0f) * fullPedal); }
    void SetBrake(f32 share) { brake = u8(std::clamp(share, 0.0f, 1.0f) * fullPedal); }
    void SetSteering(f32 share) { steering = i16(std::clamp(share, -1.0f, 1.0f) * fullLock); }

    u8 throttle = 0, brake = 0;
    i16 steering = 0;
    u32 buttons = 0;
};
static_assert(sizeof(CarControlBlock) == 8);

}  // namespace corvanta
