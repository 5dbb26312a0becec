#pragma once

#include <vector>

#include "core/maths/vector.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen::park {

struct SkyLook {
    Colour zenith, middle, horizon;
    Colour lit, shaded;  // of clouds
    Colour glow;         // what the sky gains around the sun
    v4f towardsSun;
    f32 cover;  // 0 no cloud, 1 nothing else
    f32 depth;  // of the clouds, in heights of their base
    f32 veil;   // of thin high cloud
    f32 size = 1, haze = 1;
    f32 place = 0;  // where in the field of clouds this sky stands
};

// The shapes of all clouds: where they stand, and the billows of their surfaces. Both repeat.
class CloudField {
public:
    CloudField();

    f32 heap(f32 x, f32 z) const;  // 0 to 1, evenly spread; a heap is about 1 wide
    f32 billow(v4f place) const;   // 0 in the middle of one, 1 between them

private:
    std::vector<f32> heaps, billows;
};

// The sky's colour in a direction above the horizon: a ray is followed through a layer of clouds.
Colour skyColour(const SkyLook& look, const CloudField& clouds, v4f direction);

}  // namespace corvanta::samplegen::park
