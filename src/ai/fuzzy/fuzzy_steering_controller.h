#pragma once

#include "ai/fuzzy/fuzzy_engine.h"

namespace corvanta {

// Turns two angles in the car's frame into a steering value: the bearing of the aim point, and the heading of
// the path there. It keeps no state between evaluations, so all drivers share one.
class FuzzySteeringController : public FuzzyEngine {
public:
    FuzzySteeringController();

    void SetInputA(f32 pathHeading);  // radians, positive to the right
    void SetInputB(f32 aimBearing);
    void UpdateDifference();
    f32 GetOutput() const { return byBearing + byDifference; }

    f32 Steer(f32 pathHeading, f32 aimBearing);  // does all of the above

private:
    void AddGroup(const f32& input, f32& output, f32 gain);

    f32 path = 0, bearing = 0, difference = 0;
    f32 byBearing = 0, byDifference = 0;
};

}  // namespace corvanta
