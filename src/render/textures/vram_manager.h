#pragma once

#include <memory>

#include "platform/packets.h"

namespace corvanta {

// The format of a buffer that a caller needs.
enum PixelFormat {
    VRAM_PFCB32,
    VRAM_PFCB24,
    VRAM_PFCB16,
    VRAM_PFCB16S,
    VRAM_PFCB8,
    VRAM_PFCB4,
    VRAM_PFZB32,
    VRAM_PFZB24,
    VRAM_PFZB16,
    VRAM_PFZB16S
};

// The format of a block of drawing memory.
enum PixelStorageMode {
    VRAM_PSMCT32,
    VRAM_PSMZ32,
    VRAM_PSMCT24,
    VRAM_PSMZ24,
    VRAM_PSMCT16,
    VRAM_PSMZ16,
    VRAM_PSMCT16S,
    VRAM_PSMZ16S,
    VRAM_PSMT8,
    VRAM_PSMT4,
    VRAM_PSMT8H,
    VRAM_PSMT4HL,
    VRAM_PSMT4HH
};

u32 GsFormat(PixelStorageMode kind);  // the format's code in the drawing registers

struct VramRegion {
    u32 start = 0;  // bytes
    u32 size = 0;
    u32 width = 0, height = 0;  // pixels, as asked for
    PixelStorageMode kind = VRAM_PSMCT32;
};

// Allocates drawing memory for what stays there.
class VramManager {
public:
    static void Reset();
    static std::unique_ptr<VramRegion> Allocate(u32 width, u32 height, PixelFormat format);  // null: full
    static void Free(std::unique_ptr<VramRegion> block);
    static std::unique_ptr<VramRegion> TakeLargest();
};

}  // namespace corvanta
