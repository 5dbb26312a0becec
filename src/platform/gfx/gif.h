#pragma once

#include "platform/types.h"

// Takes the packets of the three paths apart, into register writes and pictures. Path 1 comes from the vector
// unit, 2 are data in the frame's chain, 3 uploads.
namespace platform::gs {

void gifData(u32 path, const Quadword* data, u32 quadwords);    // which may end and go on anywhere
bool gifPacket(u32 path, const Quadword* data, u32 quadwords);  // one at most; false: it isn't complete yet
void resetPath(u32 path);

}  // namespace platform::gs
