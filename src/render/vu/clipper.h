#pragma once

#include "platform/vu1.h"

namespace corvanta::vu {

class Screen;
struct Vertex;

// Draws the primitives of a chunk, cut at the guard band and at the near and far planes.
void drawClipped(platform::Vu1& unit, const Screen& screen, const Vertex* vertices, u32 count);

}  // namespace corvanta::vu
