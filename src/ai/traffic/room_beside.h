#pragma once

#include "ai/ai_driver_state.h"
#include "ai/guide_line.h"

namespace corvanta {

// The offsets that the middle of a driver's car may have between the cars beside him and inside the edges.
// Slots only bind the drivers who make room, and only once the bodies overlap. This room also keeps a driver
// from steering towards a car that is beside him, or soon will be, when the edge of the road comes closer. It
// is found anew in each step.
class RoomBeside {
public:
    // `clearance` is in metres between the middles of two cars side by side; at 2.2 m, cars touch in races.
    // `reach` is the distance within which a car counts as beside the driver's.
    static constexpr f32 clearance = 3.1f, reach = AIDriverTuning::carLength + 2;

    // A car on the driver's line.
    struct Car {
        int point = 0;        // of the line, the nearest one to the car
        f32 distance = 0;     // m ahead of the driver's car
        f32 lineSpeed = 0;    // points per second
        f32 lateral = 0;      // m
        LateralRange extent;  // of its body
    };

    RoomBeside(const GuideLine& guideLine, const Car& ownCar, bool inBend)
        : line(guideLine), own(ownCar), isInBend(inBend) {}

    void KeepClearOf(const Car& other);
    void KeepClearOf(f32 lateral);  // for a car beside him that follows another line
    void KeepInsideEdges(LateralRange band, const Kinematics& motion);  // call it after KeepClearOf

    LateralRange Now() const { return MiddleIfEmpty(now); }
    LateralRange Soon() const {
        return MiddleIfEmpty(soon);
    }  // a moment later; the driver aims for this room

private:
    static LateralRange MiddleIfEmpty(LateralRange room);
    void KeepClearOf(f32 lateral, f32 soonLateral, LateralRange& room) const;
    LateralRange RoomInsideEdges(LateralRange band, const Kinematics& motion) const;

    const GuideLine& line;
    const Car own;
    const bool isInBend;
    LateralRange now{-platform::largest, platform::largest}, soon = now;
};

}  // namespace corvanta
