#include "scenery/set_pieces/crowd_place.h"

#include <cmath>

#include "core/maths/random.h"
#include "platform/numbers.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta {

// Corners 0 and 3 are one end of the stand, 1 and 2 the other.
CrowdPlace CrowdPlace::At(const CrowdFlareSpot& spot, f32 along, f32 up) {
    const auto& c = spot.corners;
    const auto& light = spot.brightness;
    const size_t firstLow = c[3].y < c[0].y ? 3 : 0, firstHigh = 3 - firstLow;
    const size_t lastLow = c[2].y < c[1].y ? 2 : 1, lastHigh = 3 - lastLow;
    const v4f point = c[firstLow] + (c[lastLow] - c[firstLow]) * along + (c[lastHigh] - c[lastLow]) * up;
    const v4f rise = c[firstHigh] - c[firstLow];
    return {{point.x, point.y, point.z, 1},
            platform::safeNormalise(v4f{rise.x, 0, rise.z, 0}),
            std::lerp(std::lerp(light[firstLow], light[lastLow], along),
                      std::lerp(light[firstHigh], light[lastHigh], along), up)};
}

CrowdPlace CrowdPlace::AtRandom(const CrowdFlareSpot& spot) {
    constexpr f32 margin = 0.125f;
    const f32 along = RandomFloat();
    return At(spot, along, std::lerp(margin, 1 - margin, RandomFloat()));
}

}  // namespace corvanta
