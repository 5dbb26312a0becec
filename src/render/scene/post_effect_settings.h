#pragma once

#include "platform/types.h"

namespace corvanta {

// Lengths are metres from the camera.
struct DepthOfField {
    i32 enabled = 0;
    f32 focus = 10, spread = 10;
};

struct DistanceFog {
    i32 enabled = 0;
    f32 start = 10, end = 100;
    f32 density = 0;
    u32 colour = 0x80807860;
    i32 planeCount = 9;
};

// Heat haze.
struct DistanceNoise {
    f32 intensity = 0;
    f32 distance = 500000;
};

// The effects that a view draws over its picture. Its cameras set focus and heat haze; a derived class that
// knows the weather adds the fog.
class PostEffectSettings {
public:
    virtual ~PostEffectSettings() = default;

    void SetDepthOfField(const DepthOfField& block) { depthOfField = block; }
    void SetDistanceNoise(const DistanceNoise& block) { distanceNoise = block; }
    void SetFog(const DistanceFog& block) { fog = block; }
    virtual DistanceFog GetFog() { return fog; }  // called once for each picture

    DepthOfField depthOfField;
    DistanceNoise distanceNoise;

protected:
    DistanceFog fog;
};

}  // namespace corvanta
