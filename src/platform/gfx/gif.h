#pragma once

#include "platform/types.h"

// Splits the packets of the three paths into register writes and pictures. Path 1 comes from the vector unit,
// path 2 from the frame's chain, path 3 from uploads.
namespace platform::gs {

// The data may be cut anywhere; the next call continues it. Lent data must stay unchanged until all is
// drawn.
void gifData(u32 path, const Quadword* data, u32 quadwords, bool lent);
u32 tagQuadwords(const Quadword& tag);  // of the data after it
void resetPath(u32 path);

}  // namespace platform::gs
