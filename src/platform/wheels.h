#pragma once

#include <span>

#include "platform/types.h"

// The console's steering wheels. A handle is valid until its wheel is pulled; after that, calls with it
// change nothing.
namespace platform::wheels {

// Parameters by kind. All begin with the length in milliseconds, -1 for endless, and the delay before the
// effect. Then:
//   Constant   strength, direction
//   Ramp       strength at the start and at the end, direction
//   the waves  strength, direction, period in milliseconds, phase in degrees, percentage of the strength
//   Spring     centre, dead zone, largest force left and right, percentage of stiffness left and right
// Strengths go to 255, centres from -255 to 255; a direction of 90 degrees is to the right.
struct ForceEffect {
    enum Kind : u8 { Constant, Ramp, Square, Sine, Triangle, SawUp, SawDown, Spring, kindCount };
    Kind kind = Constant;
    i32 parameter[14] = {};

    bool operator==(const ForceEffect&) const = default;
};
static_assert(sizeof(ForceEffect) == 60);

constexpr i32 mostEffects = 16;  // on one wheel

struct Report {
    i16 steering = 0;             // -32767 left to 32767 right
    i16 second = 0;               // an axis that few wheels have
    u16 throttle = 0, brake = 0;  // 65535 is pressed
    u8 hat = 8;                   // 0 up, then clockwise in eighths of a turn; 8 centred
    u32 buttons = 0;
};

enum class Property {
    Centring = 2,  // the wheel's own spring, 0 or 1
    Strength = 3,  // of the centring spring, in percent
};

bool enumHint();           // wheels were plugged or pulled since the last call
i32 enumerate(i32 index);  // the type of a plugged wheel, 17 or 18; 0 when there are no more
i32 open(i32 index);       // a handle, or -1
void close(i32 handle);    // ends its forces
i32 getProperty(i32 handle, Property property);
void setProperty(i32 handle, Property property, i32 value);
i32 downloadEffect(i32 handle, const ForceEffect& effect);  // its number; -1 when the wheel takes no more

// These calls have finished when `idle` returns true. Until then, every other call that talks to a wheel is
// refused.
bool readMulti(std::span<const i32> handles, Report* reports);
bool updateEffect(i32 effect, const ForceEffect& changed);
bool startEffect(i32 effect);
bool stopEffect(i32 effect);
bool idle(bool wait);

}  // namespace platform::wheels
