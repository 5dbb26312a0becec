#pragma once

#include "devices/input_device.h"
#include "platform/wheels.h"

namespace corvanta {

class WheelPort;

// The game's access to a wheel's forces. It outlives the wheel, and has no effect without one.
struct WheelForceFeedback {
    WheelPort& port;
};

// A steering wheel. Its axes are steering and a spare one, -1 to 1, then throttle and brake, 0 to 1. Its
// buttons have no analogue values.
class Wheel : public InputDevice {
public:
    Wheel(StringRef identifier, i32 deviceType, WheelForceFeedback& ownForces);

    WheelForceFeedback* GetForceFeedback() override { return &forces; }
    void Read(const platform::wheels::Report& report);

private:
    const i32 type;  // the driver's number
    WheelForceFeedback& forces;
};

}  // namespace corvanta
