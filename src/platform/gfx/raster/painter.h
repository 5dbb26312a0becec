#pragma once

#include <span>

#include "platform/gfx/raster/shape.h"

namespace platform::raster {

// Draws the parts of shapes that are in a tile, in the order of the shapes. All painters give the same
// pixels.
using Painter = void (*)(const Paint& paint, std::span<const Shape> shapes, Tile& tile);

void paintPixels(const Paint& paint, std::span<const Shape> shapes, Tile& tile);  // takes every paint
void paintCellsWithSse2(const Paint& paint, std::span<const Shape> shapes, Tile& tile);
void paintCellsWithAvx2(const Paint& paint, std::span<const Shape> shapes, Tile& tile);
void paintCellsWithAvx512(const Paint& paint, std::span<const Shape> shapes, Tile& tile);

// How many pixels are drawn at once. Tests compare the others with One, which also keeps no compositions.
enum class Lanes { One, Four, Eight, Sixteen };
Lanes mostLanes();  // the most that the processor supports
extern Lanes laneLimit;

Painter painterFor(const Paint& paint);

}  // namespace platform::raster
