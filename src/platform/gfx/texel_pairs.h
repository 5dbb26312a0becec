#pragma once

#include "platform/types.h"

namespace platform::gs {

// A texel and the one below it, channel by channel. Two pairs side by side are all that a linear filter
// reads: one load of 16 bytes.
struct TexelPair {
    u8 red[2], blue[2], green[2], alpha[2];
};
static_assert(sizeof(TexelPair) == 8);

// One level of a decoded texture. The first row lies below the last one, and the first column comes again
// behind the last one, so a filter never has to wrap between its texels.
struct TexelPairs {
    const TexelPair* pairs = nullptr;  // from (0, 0) on
    u32 stride = 0;                    // from one row to the next

    static constexpr size_t sizeFor(u32 width, u32 height) { return size_t(width + 1) * height; }
    // Pairs rows of texels, of which there is one more than `rows`.
    static void pair(const u32* texels, u32 width, u32 rows, TexelPair* to);

    // R, G, B, A bytes; alpha 128 is 1.0.
    u32 texel(u32 x, u32 y) const {
        const TexelPair& pair = pairs[size_t(y) * stride + x];
        return pair.red[0] | pair.green[0] << 8 | pair.blue[0] << 16 | u32(pair.alpha[0]) << 24;
    }
};

}  // namespace platform::gs
