#pragma once

#include "platform/gfx/raster/tile.h"

namespace platform::raster {

// Draws the rows of a primitive into a tile. Every routine gives the same pixels for the paints that it
// takes; the general one takes all.
using SpanRoutine = void (*)(const Paint& paint, const Values& values, const Rows& rows, Tile& tile);

void drawGeneral(const Paint& paint, const Values& values, const Rows& rows, Tile& tile);

SpanRoutine fastestRoutine(const Paint& paint);
extern bool onlyGeneral;  // tests compare the others with it

}  // namespace platform::raster
