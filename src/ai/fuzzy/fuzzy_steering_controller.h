#pragma once

#include "ai/fuzzy/fuzzy_engine.h"

namespace corvanta {

// Turns two angles in a car's frame into a steering value: towards the aim point, and along the path there.
// It remembers nothing from one evaluation to the next, so one serves all drivers.
class FuzzySteeringController : public FuzzyEngine {
public:
    FuzzySteeringController();

    void SetInputA(f32 pathHeading);  // radians, to the right positive
    void SetInputB(f32 aimBearing);
    void UpdateDifference();
    f32 GetOutput() const { return byBearing + byDifference; }

    f32 Steer(f32 pathHeading, f32 aimBearing);  // all of the above

private:
    void AddGroup(const f32& input, f32& output, f32 gain);

    f32 path = 0, bearing = 0, difference = 0;
    f32 byBearing = 0, byDifference = 0;
};

}  // namespace corvanta
