#pragma once

#include <array>
#include <optional>

#include "physics/rigid_body_state.h"

namespace corvanta {

class CarDynamics;

// What a player's controls do to his own car before the master's records can show it. His own game's physics
// tell it step by step, and so the car turns, brakes and gains speed at once. Its place stays the master's.
class OwnAnswer {
public:
    void Note(const CarDynamics& car);  // after a step
    void Forget();

    // To a body with the motion of the master's record, and with its pose carried on for some seconds. The
    // record lacks what the player did in the last seconds.
    void AddTo(RigidBodyState& body, f32 carried, f32 lacking);

private:
    struct Step {
        v4f push;   // m/s, along the ground
        f32 twist;  // rad/s, round the car's upright axis
        f32 turn;   // rad
    };

    std::array<Step, 32> steps;
    u32 count = 0;                        // so far; the last ones are kept
    std::optional<RigidBodyState> given;  // to the next step
};

}  // namespace corvanta
