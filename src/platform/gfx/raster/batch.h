#pragma once

#include "platform/gfx/raster/shape.h"

// The primitives that wait to be drawn, all into one target. There is one batch; nothing is allocated.
namespace platform::raster::batch {

bool isEmpty();
bool accepts(const Target& target, bool usesDepth);  // an empty batch takes any target
bool covers(u32 firstBlock, u32 blocks);             // it draws or compares pixels there

// Each fails when there is no room left: then the batch has to be drawn first.
i32 addPaint(const Target& target, const Paint& paint);  // its number, -1 without room
bool add(i32 paint, Primitive primitive, const gs::Vertex* vertices, const Box& box);

void draw();  // and empties it

}  // namespace platform::raster::batch
