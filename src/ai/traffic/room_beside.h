#pragma once

#include "ai/ai_driver_state.h"
#include "ai/guide_line.h"

namespace corvanta {

// The room across the road for the middle of a driver's car, between the cars beside him and inside the
// edges. Slots bind only the cars that give way, and only once the bodies overlap. So nobody steers towards a
// car that is beside him, or about to be, just because an edge comes nearer. One lives for one step.
class RoomBeside {
public:
    // m between the middles of two side by side, and along the line to who counts as beside him. With a
    // clearance of 2.2 m cars touch in races.
    static constexpr f32 clearance = 3.1f, reach = AIDriverTuning::carLength + 2;

    // A car on the driver's line.
    struct Car {
        int point = 0;        // the nearest one
        f32 way = 0;          // m, from the driver's car on
        f32 lineSpeed = 0;    // points per second
        f32 lateral = 0;      // m
        LateralRange extent;  // of its body
    };

    RoomBeside(const GuideLine& guideLine, const Car& ownCar, bool inBend)
        : line(guideLine), own(ownCar), isInBend(inBend) {}

    void KeepClearOf(const Car& other);
    void KeepClearOf(f32 lateral);  // a car beside him that follows another line
    void KeepInsideEdges(LateralRange band, const Kinematics& motion);  // after all cars

    LateralRange Now() const { return MiddleOfNone(now); }
    LateralRange Soon() const { return MiddleOfNone(soon); }  // in a moment, which he aims for

private:
    static LateralRange MiddleOfNone(LateralRange room);
    void KeepClearOf(f32 lateral, f32 soonLateral, LateralRange& room) const;
    LateralRange RoomInsideEdges(LateralRange band, const Kinematics& motion) const;

    const GuideLine& line;
    const Car own;
    const bool isInBend;
    LateralRange now{-platform::largest, platform::largest}, soon = now;
};

}  // namespace corvanta
