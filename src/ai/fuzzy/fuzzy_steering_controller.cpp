#include "ai/fuzzy/fuzzy_steering_controller.h"

#include "core/maths/trigonometry.h"

namespace corvanta {
namespace {

f32 wrappedOnce(f32 angle) {
    if (angle >= pi)
        angle -= 2 * pi;
    return angle <= -pi ? angle + 2 * pi : angle;
}

}  // namespace

FuzzySteeringController::FuzzySteeringController() {
    AddGroup(bearing, byBearing, 1);
    AddGroup(difference, byDifference, 0.5f);
}

// Thirteen overlapping triangles, and a shoulder on either side for all larger angles.
void FuzzySteeringController::AddGroup(const f32& input, f32& output, f32 gain) {
    constexpr f32 step = 0.022105f;  // radians from one triangle to the next
    constexpr f32 triangles[] = {0, 0.05f, 0.1f, 0.2f, 0.3f, 0.45f, 0.6f}, shoulder = 0.8f;
    constexpr int last = 6;

    AddOutput(output);
    for (int k = -last; k <= last; k++) {
        const f32 value = k < 0 ? -triangles[-k] : triangles[k], peak = f32(k) * step;
        AddRule(input, {f32(k - 1) * step, peak, peak, f32(k + 1) * step}, AddSingleton(value * gain));
    }
    AddRule(input, {last * step, last * step, pi, pi}, AddSingleton(shoulder * gain));
    AddRule(input, {-pi, -pi, -last * step, -last * step}, AddSingleton(-shoulder * gain));
}

void FuzzySteeringController::SetInputA(f32 pathHeading) { path = wrappedOnce(pathHeading); }

void FuzzySteeringController::SetInputB(f32 aimBearing) { bearing = wrappedOnce(aimBearing); }

void FuzzySteeringController::UpdateDifference() { difference = wrappedOnce(path - bearing); }

f32 FuzzySteeringController::Steer(f32 pathHeading, f32 aimBearing) {
    SetInputB(aimBearing);
    SetInputA(pathHeading);
    UpdateDifference();
    Evaluate();
    return GetOutput();
}

}  // namespace corvanta
