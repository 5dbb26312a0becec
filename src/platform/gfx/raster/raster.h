#pragma once

#include "platform/gfx/gs_state.h"

// Draws primitives into drawing memory, in batches and on all cores. The result doesn't depend on the
// number of threads.
namespace platform::raster {

enum class Primitive { Point, Line, Triangle, Sprite };  // 1, 2, 3 and 2 vertices

void draw(const gs::DrawState& state, Primitive primitive, const gs::Vertex* vertices);
void beforeChange(u32 firstBlock, u32 blocks);  // memory there is about to change or to be read
void finish();                                  // draws all that waits

}  // namespace platform::raster
