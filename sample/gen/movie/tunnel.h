#pragma once

#include "core/maths/vector.h"

namespace corvanta::samplegen::intro {

// Light is linear in x, y and z; 1 is the screen's white.
inline v4f tinted(const v4f& light, const v4f& tint) {
    return {light.x * tint.x, light.y * tint.y, light.z * tint.z, 0};
}

// The tunnel at one moment, as formulas: a wet road between kerbs, under arches of light.
struct Tunnel {
    static constexpr f32 radius = 7.5f;  // of its vault

    // The spread is the angle over which a ray gathers light: that of a pixel, or more for a rough mirror.
    v4f wallsAlong(const v4f& from, const v4f& way, f32 spread) const;  // the way doesn't lead down
    v4f roadAt(const v4f& place, const v4f& way, f32 distance, f32 spread) const;  // without what it mirrors
    f32 lampShare(f32 z) const;  // about 1: more under an arch

    static v4f inHaze(const v4f& light, f32 distance);

    f32 travelled;  // by the car
    f32 smear;      // metres that pass the camera while its shutter is open
};

}  // namespace corvanta::samplegen::intro
