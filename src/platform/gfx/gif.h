#pragma once

#include "platform/types.h"

// Takes the packets of the three paths apart, into register writes and pictures. Path 1 comes from the vector
// unit, 2 are data in the frame's chain, 3 uploads.
namespace platform::gs {

// The data may end and go on anywhere. Lent data stays as it is until all is drawn.
void gifData(u32 path, const Quadword* data, u32 quadwords, bool lent);
u32 tagQuadwords(const Quadword& tag);  // of the data behind it
void resetPath(u32 path);

}  // namespace platform::gs
