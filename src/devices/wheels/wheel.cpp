#include "devices/wheels/wheel.h"

namespace corvanta {

namespace {

struct WheelKind {
    const char* name;
    i8 bits[buttonCount];  // where the report has the buttons, in the order of Button; -1 is nowhere
    bool hasHat;
};
constexpr WheelKind plainWheel = {
    "GTForce",
    {-1, -1, -1, 3, 2, 1, 4, 0, -1, -1, -1, -1, 5, -1, 3, 7, -1},  // start and cross are one button
    false,
};
constexpr WheelKind wheelWithHat = {
    "DrivingForce",
    {21, 26, 27, 20, -1, -1, -1, -1, 24, 25, 22, 23, 19, 18, 16, 17, -1},
    true,
};

const WheelKind& kindOf(i32 type) { return type == 18 ? wheelWithHat : plainWheel; }

}  // namespace

Wheel::Wheel(StringRef identifier, i32 deviceType, WheelForceFeedback& ownForces)
    : InputDevice(kindOf(deviceType).name, identifier), type(deviceType), forces(ownForces) {}

void Wheel::Read(const platform::wheels::Report& report) {
    const WheelKind& kind = kindOf(type);
    u32 held = 0;
    for (int button = 0; button < buttonCount; ++button)
        if (const i8 bit = kind.bits[button]; bit >= 0)
            held |= (report.buttons >> bit & 1) << button;
    if (kind.hasHat && report.hat < 8 && report.hat % 2 == 0)
        held |= 1u << (buttonUp + report.hat / 2);  // up, right, down, left
    setButtons(held);

    axes[0] = f32(report.steering) / 32767;
    axes[1] = f32(report.second) / 32767;
    axes[2] = f32(report.throttle) / 65535;
    axes[3] = f32(report.brake) / 65535;
}

}  // namespace corvanta
