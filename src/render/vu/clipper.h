#pragma once

#include "platform/vu1.h"

namespace corvanta::vu {

class Screen;
struct Vertex;

// Draws the primitives of a chunk, cut at the guard band and at the near and far planes. The second of the
// two tags is for triangles that were cut.
void drawClipped(platform::Vu1& unit, const Screen& screen, const Quadword* tags, const Vertex* vertices,
                 u32 count);

}  // namespace corvanta::vu
