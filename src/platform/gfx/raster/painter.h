#pragma once

#include <span>

#include "platform/gfx/raster/shape.h"

namespace platform::raster {

// Draws what shapes have in a tile, in their order. All painters give the same pixels.
using Painter = void (*)(const Paint& paint, std::span<const Shape> shapes, Tile& tile);

void paintPixels(const Paint& paint, std::span<const Shape> shapes, Tile& tile);  // takes every paint
void paintCellsWithSse2(const Paint& paint, std::span<const Shape> shapes, Tile& tile);
void paintCellsWithAvx2(const Paint& paint, std::span<const Shape> shapes, Tile& tile);
void paintCellsWithAvx512(const Paint& paint, std::span<const Shape> shapes, Tile& tile);

// How many pixels are drawn at once. Tests compare all else with one, which keeps no compositions either.
enum class Lanes { One, Four, Eight, Sixteen };
Lanes mostLanes();  // that the processor has
extern Lanes laneLimit;

Painter painterFor(const Paint& paint);

}  // namespace platform::raster
