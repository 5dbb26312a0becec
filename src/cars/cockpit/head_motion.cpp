#include "cars/cockpit/head_motion.h"

#include <algorithm>
#include <cmath>

#include "cars/car_visual.h"
#include "core/maths/random_range.h"
#include "physics/car/car_dynamics_state.h"
#include "race/car/car_logic_state.h"

namespace corvanta {

namespace {

v4f RandomUnitVector() {
    const v4f any{RandomRange(-1, 1), RandomRange(-1, 1), RandomRange(-1, 1), 0};
    return length(any) > 0 ? platform::safeNormalise(any) : any;
}

void easeTowards(f32& value, f32 target, f32 share) { value += (target - value) * share; }

}  // namespace

f32 JoltSource::Step(f32 scale) {
    constexpr f32 frameSeconds = 0.02f;
    timer -= frameSeconds;
    if (timer >= 0)
        return 0;
    timer += RandomRange(intervalMin, intervalMax);
    return scale * RandomRange(amplitudeMin, amplitudeMax);
}

void HeadShaker::Step(f32 scale) {
    constexpr f32 decay = 0.5f, hardestKnock = 0.8f, metresPerRadian = 0.1f;
    positionJitter *= decay;
    angleJitter *= decay;
    f32 knock = 0;
    for (JoltSource& jolt : jolts)
        knock += jolt.Step(scale);
    if (knock == 0)
        return;
    const f32 angle = scale * std::min(knock, hardestKnock);
    positionJitter += RandomUnitVector() * (angle * metresPerRadian);
    angleJitter += RandomUnitVector() * angle;
}

void HeadMotion::Update(const CarDynamicsState& car, Zone zone, const DrivingCues& cues) {
    constexpr f32 widestAngle = 0.4f, strongestShake = 0.3f;
    constexpr f32 pitchPerAcceleration = -0.01f, rollPerAcceleration = -0.00125f;  // radians for 1 m/s2
    constexpr f32 rollIntoBend = -0.3f, yawAtFullLock = 0.3f, swayAtFullLock = 0.25f;
    constexpr f32 bendEasing = 0.1f, neckEasing = 0.2f, yawEasing = 0.015f, armEasing = 0.25f;  // a frame

    // In a hard corner a car shakes four times as much as on a straight.
    const f32 loadFactor = 0.5f + 1.5f * std::min(6 * std::abs(lateralLoad), 1.0f);
    roughness = cues.roughness;
    easeTowards(cornerSmoothed, cues.bend, bendEasing);
    shaker.Step(std::min(cues.speedFactor * loadFactor * roughness, 1.0f) * strongestShake);
    UpdateAcceleration(car);

    const bool drivesOnTrack = (zone == Zone::Track || zone == Zone::Grid) && car.gear >= 0;
    easeTowards(pitchAngle, drivesOnTrack ? car.motion.z * pitchPerAcceleration : 0, neckEasing);
    easeTowards(rollAngle,
                car.motion.x * rollPerAcceleration + cues.speedFactor * cornerSmoothed * rollIntoBend,
                neckEasing);
    easeTowards(yawAngle, car.steering * yawAtFullLock, yawEasing);
    easeTowards(steerSway, car.steering * swayAtFullLock, armEasing);
    rollAngle = std::clamp(rollAngle, -widestAngle, widestAngle);
    yawAngle = std::clamp(yawAngle, -widestAngle, widestAngle);
    steerSway = std::clamp(steerSway, -0.5f, 0.5f);
}

void HeadMotion::UpdateAcceleration(const CarDynamicsState& car) {
    constexpr f32 fullSpeed = 80;   // m/s
    static f32 highestLateral = 0;  // m/s2, since the program's start
    speedFraction = std::clamp(car.speed / fullSpeed, 0.0f, 1.0f);
    highestLateral = std::max(highestLateral, car.motion.x);
    lateralLoad = highestLateral > 0 ? std::clamp(car.motion.x / highestLateral, -1.0f, 1.0f) : 0;
}

void HeadMotion::Reset() { speedFraction = lateralLoad = rollAngle = pitchAngle = yawAngle = 0; }

}  // namespace corvanta
