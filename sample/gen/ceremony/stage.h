#pragma once

#include "platform/types.h"

// What stands on the podium's floor, for the landscape and for the people who act there. Metres from the
// floor's middle; z points to the cameras, and x to their left.
namespace corvanta::samplegen::stage {

struct Block {
    f32 x, z;  // of its middle
    f32 halfWidth, halfDepth, height;
};

constexpr Block steps[] = {{0, -0.1f, 0.68f, 0.6f, 0.66f},
                           {1.36f, -0.1f, 0.68f, 0.6f, 0.5f},
                           {-1.36f, -0.1f, 0.68f, 0.6f, 0.36f}};  // by place
constexpr Block table{-3.9f, 0.1f, 1.05f, 0.25f, 0.85f};          // for the trophies
constexpr Block backdrop{0, -2, 3.6f, 0.1f, 4.8f};
constexpr Block screen{-6.6f, -2.9f, 1.35f, 0.08f, 2.7f};  // the way out is behind it

}  // namespace corvanta::samplegen::stage
