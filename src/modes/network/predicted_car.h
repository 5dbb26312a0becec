#pragma once

#include <array>

#include "physics/rigid_body_state.h"

namespace corvanta {

struct CarStateRecord;

// Client-side prediction of a player's own car in a race that another game, the master, simulates. The
// player's game drives it by its own physics, and so it answers at once. It is ahead of the session's time by
// the way to the master, and stands where he will have it once the same controls have reached him. Each of
// his records tells where it really was a while ago, and an alpha-beta filter takes the error out.
//
// Times are the session's, in seconds.
class PredictedCar {
public:
    // As if the body had always moved as it does now.
    void Begin(const RigidBodyState& body, f64 time);

    // Once a step, after the physics, with the master's newest record. False when the car has to begin anew,
    // since the record is too far from what was predicted, or this machine has stalled for too long.
    bool Follow(RigidBodyState& body, f64 time, const CarStateRecord& record, bool isTouching);

private:
    struct Moment {
        f64 time = 0;
        v4f position;
        f32 heading = 0;
    };

    const Moment& Ago(u32 steps) const { return moments[(newest - steps) % moments.size()]; }
    Moment At(f64 time) const;

    std::array<Moment, 64> moments;  // of the last steps, which are more than a second
    u32 newest = 0;
    f32 comparedTime = 0;  // of the last record
};

}  // namespace corvanta
