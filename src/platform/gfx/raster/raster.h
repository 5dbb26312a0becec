#pragma once

#include "platform/gfx/draw_state.h"

// Draws primitives into drawing memory, in batches and on all cores. The result doesn't depend on the number
// of threads, as long as the colour and depth buffers don't overlap.
namespace platform::raster {

enum class Primitive : u8 { Point, Line, Triangle, Sprite };  // 1, 2, 3 and 2 vertices

void draw(const gs::DrawState& state, Primitive primitive, const gs::Vertex* vertices);
// Bit i of `triangles` asks for the triangle that begins with vertex i.
void drawStrip(const gs::DrawState& state, const gs::Vertex* vertices, u64 triangles);

// Must be called before blocks of drawing memory are changed or read: by transfers, colour tables and
// textures that are looked up. Waiting primitives that draw there are drawn now, which ends with a call of
// gs::releaseTextures.
void beforeChange(u32 firstBlock, u32 blocks);
void finish();     // draws all that waits
void finishAll();  // and brings all uploads into memory

// Has all threads do other work, once they have finished the drawing that they began.
void share(void (*work)());

}  // namespace platform::raster
