#pragma once

#include <cstddef>

#include "physics/car/car_control_block.h"
#include "physics/rigid_body_state.h"

namespace corvanta {

// A car at one moment, as the streams of a network race send it.
struct CarStateRecord {
    v4f Position() const { return {position[0], position[1], position[2], 0}; }
    Quaternion Rotation() const;  // of length 1; only of a sound record
    void SetPose(v4f place, const Quaternion& turn);
    bool IsSound() const;  // its numbers are finite, and its rotation is valid

    f32 time = 0;              // s of the session
    f32 position[3] = {};      // of the centre of mass
    f32 rotation[4] = {};      // w, x, y, z
    CarControlBlock controls;  // that the car last used
};
static_assert(sizeof(CarStateRecord) == 40 && offsetof(CarStateRecord, rotation) == 16 &&
              offsetof(CarStateRecord, controls) == 32);

class CarLogic;

CarStateRecord CaptureCarRecord(const CarLogic& car, f32 sessionTime);
void ApplyCarRecord(const CarStateRecord& record, RigidBodyState& body);  // its pose alone

// Moves the pose of `stored` towards that of `received`, by this share of the difference.
void BlendCarRecord(CarStateRecord& stored, const CarStateRecord& received, f32 share);

}  // namespace corvanta
