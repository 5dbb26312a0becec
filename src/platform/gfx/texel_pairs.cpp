#include "platform/gfx/texel_pairs.h"

#include <emmintrin.h>

#include <algorithm>

namespace platform::gs {
namespace {

// Turns bytes that alternate between two rows into pairs.
__m128i inOrderOfPairs(__m128i channels) {
    constexpr int blueBeforeGreen = _MM_SHUFFLE(3, 1, 2, 0);
    return _mm_shufflehi_epi16(_mm_shufflelo_epi16(channels, blueBeforeGreen), blueBeforeGreen);
}

void pairRows(const u32* upper, const u32* lower, u32 width, TexelPair* to) {
    u32 x = 0;
    for (; x + 4 <= width; x += 4) {
        const __m128i a = _mm_loadu_si128(reinterpret_cast<const __m128i*>(upper + x));
        const __m128i b = _mm_loadu_si128(reinterpret_cast<const __m128i*>(lower + x));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + x), inOrderOfPairs(_mm_unpacklo_epi8(a, b)));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + x + 2), inOrderOfPairs(_mm_unpackhi_epi8(a, b)));
    }
    for (; x < width; x++)
        _mm_storeu_si64(
            to + x, inOrderOfPairs(_mm_unpacklo_epi8(_mm_loadu_si32(upper + x), _mm_loadu_si32(lower + x))));
    to[width] = to[0];
}

}  // namespace

void TexelPairs::pair(const u32* texels, u32 width, u32 rows, TexelPair* to) {
    for (u32 y = 0; y < rows; y++)
        pairRows(texels + y * width, texels + (y + 1) * width, width, to + sizeFor(width, y));
}

Variety TexelPairs::simplify(std::span<TexelPair> pairs) {
    const auto alikeBut = [&](u64 alphas) {
        const u64 first = std::bit_cast<u64>(pairs[0]) | alphas;
        return std::ranges::all_of(pairs,
                                   [=](TexelPair p) { return (std::bit_cast<u64>(p) | alphas) == first; });
    };
    if (!alikeBut(0xFFFF'0000'0000'0000))
        return Variety::Colour;
    const bool same = alikeBut(0);
    for (size_t i = 0; i < pairs.size(); i++) {
        const TexelPair left = pairs[i], right = pairs[std::min(i + 1, pairs.size() - 1)];
        pairs[i] = std::bit_cast<TexelPair>(
            TexelAlphas{left.red[0],
                        left.green[0],
                        left.blue[0],
                        0,
                        {left.alpha[0], left.alpha[1], right.alpha[0], right.alpha[1]}});
    }
    return same ? Variety::None : Variety::Alpha;
}

}  // namespace platform::gs
