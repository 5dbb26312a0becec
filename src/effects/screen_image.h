#pragma once

#include <memory>

#include "render/textures/vram_manager.h"

namespace corvanta {

// Drawing memory for a small copy of the screen, 256 x 128 pixels of 16 bits, which effects draw with.
extern std::unique_ptr<VramRegion> g_screenImageBlock;

class ScreenImage {
public:
    static void Init();  // between the renderer's start and its textures, which take all that is left

    // The block's last page, as an address in bytes. A picture of 128 x 128 pixels at the block's start
    // doesn't reach it.
    static u32 LastPage() {
        return g_screenImageBlock->start + g_screenImageBlock->size - platform::gs::pageBytes;
    }
};

}  // namespace corvanta
