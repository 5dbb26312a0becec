#pragma once

#include "platform/types.h"

// The I/O processor's own memory. Addresses are offsets, and never 0.
namespace platform::iop::io_memory {

constexpr u32 stringBuffer = 0x1000;  // 256 bytes that are always there: texts from the game
constexpr u32 stringBytes = 256;

u32 allocate(u32 size);         // 0 when nothing fits
void release(u32 address);      // an unknown address is reported
void releaseAll();              // all but the string buffer
u8* at(u32 address, u32 size);  // null unless all of it lies in one block

}  // namespace platform::iop::io_memory
