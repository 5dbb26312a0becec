#pragma once

#include "tests/support/car_world.h"

namespace corvanta {

struct Wings {
    f32 front, rear;
};
constexpr Wings lowWings{0.008f, 0.001f}, middleWings{0.011f, 0.005f}, highWings{0.014f, 0.009f};

// A reference car alone in its world, and the driver in it.
class DrivenCar {
public:
    explicit DrivenCar(i32 hz, Wings wings = middleWings);

    void Step();              // with the pedals as they are
    void StepAt(f32 speed);   // with the throttle that holds this speed
    void Drive(f32 seconds);  // steps
    void RollAt(f32 speed);   // as if it had always driven straight on at this speed
    f32 Speed() const { return car.telemetry.speed; }
    f32 YawRate() const { return car.state.angularVelocity.y; }

    CarWorld cars;
    ReferenceCar car;
    f32 throttle = 0, brake = 0;  // 0 to 1
    f32 steering = 0;             // -1 to 1
    bool isAI = false;
    f32 time = 0;
};

}  // namespace corvanta
