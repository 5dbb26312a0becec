#include "platform/gfx/raster/painter.h"

namespace platform::raster {

constinit Lanes laneLimit = Lanes::Sixteen;

Lanes mostLanes() {
    return __builtin_cpu_supports("x86-64-v4")   ? Lanes::Sixteen
           : __builtin_cpu_supports("x86-64-v3") ? Lanes::Eight
                                                 : Lanes::Four;
}

Painter painterFor(const Paint& paint) {
    // Only a single texel of the first level can be fetched from a repeated region.
    if (paint.textured && paint.repeatsRegion && (paint.choosesLevels() || paint.magnifyLinear))
        return paintPixels;
    constexpr Painter painters[] = {paintPixels, paintCellsWithSse2, paintCellsWithAvx2,
                                    paintCellsWithAvx512};
    return painters[int(std::min(laneLimit, mostLanes()))];
}

}  // namespace platform::raster
