#pragma once

#include "core/maths/vector.h"

namespace corvanta {

struct CarDynamicsState;
struct DrivingCues;
enum class Zone : i32;

// Knocks of random strength at random times.
struct JoltSource {
    f32 Step(f32 scale);  // the knock of this frame, or 0

    f32 intervalMin, intervalMax;  // s
    f32 amplitudeMin, amplitudeMax;
    f32 timer = 0;  // s to the next one
};

// What the road does to a driver's head.
struct HeadShaker {
    void Step(f32 scale);  // once a frame

    JoltSource jolts[3] = {{0.3f, 1, 0.2f, 0.5f}, {0.3f, 1, 0.5f, 1}, {0, 0, 0.02f, 0.4f}};
    v4f positionJitter;  // m, along the world's axes
    v4f angleJitter;     // radians
};

// How a driver's head and arms follow the car. Angles are radians.
class HeadMotion {
public:
    void Update(const CarDynamicsState& car, Zone zone, const DrivingCues& cues);  // once a frame
    void Reset();  // the head is upright again; the arms stay

    HeadShaker shaker;
    f32 speedFraction = 0;  // 1 at 80 m/s and above
    f32 roughness = 0;      // of the ground: 1 on tarmac, up to 4
    f32 rollAngle = 0, pitchAngle = 0, yawAngle = 0;
    f32 steerSway = 0;  // of the arms: -0.5 left to 0.5 right

private:
    void UpdateAcceleration(const CarDynamicsState& car);

    f32 lateralLoad = 0;     // -1 to 1, relative to the highest that any driver has felt
    f32 cornerSmoothed = 0;  // the bend ahead
};

}  // namespace corvanta
