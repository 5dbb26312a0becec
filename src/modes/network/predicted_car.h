#pragma once

#include <array>

#include "physics/rigid_body_state.h"

namespace corvanta {

struct CarStateRecord;

// Client-side prediction of a player's own car in a race that another game, the master, simulates. The
// player's game drives the car by its own physics, so it responds at once. The car is ahead of the session's
// time by the trip to the master, and is where the master will have it once the same controls have arrived
// there. Each of the master's records tells where the car really was a while ago, and an alpha-beta filter
// removes the error.
//
// Times are the session's, in seconds.
class PredictedCar {
public:
    // Starts as if the body had always moved as it does now.
    void Begin(const RigidBodyState& body, f64 time);

    // Called once a step, after the physics, with the master's newest record. False when Begin must be called
    // again, because the record is too far from the prediction or this machine has stalled for too long.
    bool Follow(RigidBodyState& body, f64 time, const CarStateRecord& record, bool isTouching);

private:
    struct Moment {
        f64 time = 0;
        v4f position;
        f32 heading = 0;
    };

    const Moment& Ago(u32 steps) const { return moments[(newest - steps) % moments.size()]; }
    Moment At(f64 time) const;

    std::array<Moment, 64> moments;  // of the last steps, more than a second in all
    u32 newest = 0;
    f32 comparedTime = 0;  // of the last record that was used
};

}  // namespace corvanta
