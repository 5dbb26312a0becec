#pragma once

#include "platform/types.h"

namespace corvanta {

// Gives each pixel of the screen an alpha that a colour table finds by its depth: the depth buffer is drawn
// over the picture, page by page, as 8-bit textures. Lies in main memory: the chain refers to its packets.
class DepthAlphaRemap {
public:
    DepthAlphaRemap();

    void BuildBlocks(u32 clutAddress);  // once; where the table lies in drawing memory, in bytes
    void Emit() const;                  // leaves its own drawing state behind

private:
    static constexpr u32 pagesAcross = 8, pagesDown = 16;  // of 64 x 32 pixels
    static constexpr u32 spriteCount = 96;

    Quadword state[7];
    Quadword sprites[1 + 2 * spriteCount];  // for the pixels of one page
    Quadword headers[pagesAcross * pagesDown][3];
};

DepthAlphaRemap& GetDepthAlphaRemap();

}  // namespace corvanta
