#pragma once

#include "core/maths/vector.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen::park {

constexpr v4f towardsSun{-0.565f, 0.683f, -0.463f};  // over Ashdene; the skies have it at the same heading

// The light of a place. Red, green and blue of what falls on level ground from the sky and from the sun; on
// Ashdene they add up to white.
struct Light {
    v4f sky{0.49f, 0.53f, 0.61f}, sun{0.53f, 0.47f, 0.36f};
    v4f ground{0.16f, 0.15f, 0.09f};  // thrown back on what stands upright
    v4f towardsSun = park::towardsSun;
    Colour haze{1.22f, 1.2f, 1.75f};  // by which far things are tinted
    Colour air;                       // what the farthest of all fades into
    f32 veil = 0.25f;                 // share of the sky that this air hides at the horizon
    Colour glow;                      // round the sun

    v4f OnLevelGround() const { return sky + sun; }
};

// The light of the table's only row, or Ashdene's without one. Bearings are relative to the main straight.
Light lightOf(const Table& table, f32 mainStraight);

}  // namespace corvanta::samplegen::park
