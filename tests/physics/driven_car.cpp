#include "tests/physics/driven_car.h"

#include "physics/parameters/driver_setup.h"

namespace corvanta {

DrivenCar::DrivenCar(i32 hz, Wings wings) : cars(hz) {
    DriverSetup setup;
    car.GetSetup(setup);
    setup.wings[0] = wings.front;
    setup.wings[1] = wings.rear;
    car.ApplySetup(setup);
}

void DrivenCar::Step() {
    car.SetControls({.throttle = u8(throttle * 127),
                     .brake = u8(brake * 127),
                     .steering = i16(steering * 15000),
                     .buttons = isAI ? u32(CarControlBlock::ByAI) : 0});
    cars.Step(1);
    time += cars.world.StepTime();
}

void DrivenCar::Drive(f32 seconds) {
    const f32 end = time + seconds - cars.world.StepTime() / 2;
    while (time < end)
        Step();
}

void DrivenCar::StepAt(f32 speed) {
    throttle = std::clamp(0.3f + 2 * (speed - car.state.ForwardSpeed()), 0.0f, 1.0f);
    Step();
}

void DrivenCar::RollAt(f32 speed) {
    SetRolling(car, speed);
    for (time = 0; time < 0.5f;)
        StepAt(speed);
    car.state.velocity *= speed / Speed();
    throttle = time = 0;
}

}  // namespace corvanta
