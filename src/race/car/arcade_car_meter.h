#pragma once

#include "platform/types.h"

namespace corvanta {

class CarLogic;
class PlayerDriver;

// A car's condition in the arcade modes, from 100 down to 0: crashes take from it, and laps give some back.
class ArcadeCarMeter {
public:
    static constexpr f32 full = 100;

    ArcadeCarMeter(CarLogic& meteredCar, u32 difficulty);

    void Update();  // once a step
    void Activate();
    void Deactivate() { active = false; }
    void SetValue(f32 value) { target = value; }  // the shown value follows
    void Reset();

    f32 Shown() const { return shown; }
    void WriteToHud(PlayerDriver& driver) const;

private:
    CarLogic& car;
    const u32 level;
    f32 shown = full, target = full;
    bool active = true;

    // Of the car, in the last step.
    i32 laps = 0;
    f32 speed = 0;
    u32 placements = 0;
};

}  // namespace corvanta
