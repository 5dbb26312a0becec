#pragma once

#include "platform/wheels.h"

// The host's own wheels on the console's two sockets for wheels: what players do with them, and the forces
// that the game wants. They are used until an input script takes over.
namespace platform::wheels {

constexpr i32 socketCount = 2;

struct Forces {
    struct Effect {
        i32 number = 0;  // never used twice; 0 when there is no effect
        ForceEffect force;
        bool running = false;
        u32 starts = 0;
    };
    u32 revision = 0;
    bool centring = true;
    i32 strength = 50;  // of the centring spring, in percent
    Effect effects[mostEffects] = {};
};

void plugHostWheel(i32 socket, bool plugged);
void turnHostWheel(i32 socket, const Report& controls);
bool hostForces(i32 socket, Forces& forces);  // false when `forces` needs no change

}  // namespace platform::wheels
