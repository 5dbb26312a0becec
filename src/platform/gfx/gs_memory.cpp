#include "platform/gfx/gs_memory.h"

#include <iterator>

namespace platform::gs {
namespace {

alignas(8192) constinit u8 bytes[memorySize] = {};
constinit u64 stamps[memorySize / 256] = {};
constinit u64 lastDrawing = 0;

}  // namespace

u8* memory() { return bytes; }

u64 stamp(u32 block) { return stamps[block % std::size(stamps)]; }

void stampDrawn(u32 firstBlock, u32 blocks) {
    for (u32 i = 0; i < blocks; i++)
        stamps[(firstBlock + i) % std::size(stamps)] = ++lastDrawing;
}

}  // namespace platform::gs
