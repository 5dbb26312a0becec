#pragma once

#include "platform/gfx/gs_layout.h"

namespace platform::gs {

// Writes a rectangle of a picture as R, G, B, A texels, `stride` from one row to the next. Indexed pictures
// take their colours from the colour table.
void decodeTexels(const Buffer& buffer, u64 texa, u32 x, u32 y, u32 width, u32 height, u32* to, u32 stride);

}  // namespace platform::gs
