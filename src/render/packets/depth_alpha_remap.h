#pragma once

#include "platform/types.h"

namespace corvanta {

// Gives each pixel of the screen an alpha that is looked up by depth in a colour table: the depth buffer is
// drawn over the picture, page by page, as 8-bit textures. The object must be in main memory, as the chain
// refers to its packets.
class DepthAlphaRemap {
public:
    DepthAlphaRemap();

    void BuildBlocks(u32 clutAddress);  // called once; the table's place in drawing memory, in bytes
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
