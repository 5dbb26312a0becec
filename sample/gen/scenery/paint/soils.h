#pragma once

#include "sample/gen/scenery/paint/canvas.h"

// What covers the ground outside England. Colours go from dark to light.
namespace corvanta::samplegen::park::paint {

Picture sand(const Colours& colours);       // rippled by the wind
Picture saltCrust(const Colours& colours);  // broken into plates, whose edges are the last colour
Picture heath(const Colours& colours);      // low bushes; the last two colours are those of flowers
Picture dryEarth(const Colours& colours);   // with stones
Picture leafLitter(const Colours& colours);
Picture cliff(const Colours& colours);        // strata, one above the other
Picture rowsOf(const Colours& colours);       // of plants, down the picture: soil, shade, sunlit leaves
Picture flowerBands(const Colours& colours);  // leaves first, then a band of each colour
Picture slabs(const Colours& colours);
Picture cobbles(const Colours& colours);
Picture openWater(const Colours& colours);
Picture foam();  // along a shore: land at the lower edge

}  // namespace corvanta::samplegen::park::paint
