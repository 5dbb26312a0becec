#pragma once

#include <bit>
#include <span>

#include "platform/types.h"

namespace platform::gs {

// A texel and the one below it, channel by channel. Two pairs side by side are all that a linear filter
// reads: one load of 16 bytes.
struct TexelPair {
    u8 red[2], blue[2], green[2], alpha[2];
};
static_assert(sizeof(TexelPair) == 8);

// What a texture of one colour has instead of a pair: the alphas of all four texels that a filter reads.
struct TexelAlphas {
    u8 red, green, blue, unused;
    u8 alpha[4];  // the left pair and the right one
};
static_assert(sizeof(TexelAlphas) == sizeof(TexelPair));

// What differs between the texels of a texture.
enum class Variety : u8 { Colour, Alpha, None };

// One level of a decoded texture. Its last row is paired with the first one, and the first column is repeated
// after the last one, so that a filter never has to wrap between its texels.
struct TexelPairs {
    const TexelPair* pairs = nullptr;  // where (0, 0) is
    u32 stride = 0;                    // from one row to the next
    Variety variety = Variety::Colour;

    static constexpr size_t sizeFor(u32 width, u32 height) { return size_t(width + 1) * height; }
    // Pairs each of `rows` rows of texels with the one below it, so there must be one row more.
    static void pair(const u32* texels, u32 width, u32 rows, TexelPair* to);
    // Turns all pairs of a texture into alphas when it has only one colour.
    static Variety simplify(std::span<TexelPair> pairs);

    // R, G, B, A bytes; alpha 128 is 1.0.
    u32 texel(u32 x, u32 y) const {
        const TexelPair& pair = pairs[size_t(y) * stride + x];
        if (variety != Variety::Colour) {
            const TexelAlphas texel = std::bit_cast<TexelAlphas>(pair);
            return texel.red | texel.green << 8 | texel.blue << 16 | u32(texel.alpha[0]) << 24;
        }
        return pair.red[0] | pair.green[0] << 8 | pair.blue[0] << 16 | u32(pair.alpha[0]) << 24;
    }
};

}  // namespace platform::gs
