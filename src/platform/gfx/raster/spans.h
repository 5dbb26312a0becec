#pragma once

#include <algorithm>

#include "platform/gfx/raster/tile.h"

namespace platform::raster {

// Draws the rows of a primitive into a tile. Every routine gives the same pixels for the paints that it
// takes; the general one takes all.
using SpanRoutine = void (*)(const Paint& paint, const Values& values, const Rows& rows, Tile& tile);

void drawGeneral(const Paint& paint, const Values& values, const Rows& rows, Tile& tile);

SpanRoutine fastestRoutine(const Paint& paint);
extern bool onlyGeneral;  // tests compare the others, and compositions, with it

// Draws what a primitive has in a part of a tile and within its scissor.
inline void drawInTile(const Paint& paint, SpanRoutine routine, Primitive primitive, Corners& corners,
                       const Box& area, Tile& tile) {
    const Box part = {std::max(paint.scissor.left, area.left), std::max(paint.scissor.top, area.top),
                      std::min(paint.scissor.right, area.right), std::min(paint.scissor.bottom, area.bottom)};
    Rows rows;
    if (!findRows(paint, primitive, corners, part, tile.x, tile.y, rows))
        return;
    Values values;
    findValues(paint, primitive, corners, values);
    routine(paint, values, rows, tile);
}

}  // namespace platform::raster
