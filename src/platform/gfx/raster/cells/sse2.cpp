#include "platform/gfx/raster/cells/shared.h"

namespace platform::raster {
constexpr u32 lanes = 4;
}

#include "platform/gfx/raster/cells/vectors.h"

// Uses what every x86-64 processor has. The sources for wider vectors define the same functions.
namespace platform::raster {
namespace {

using V = __m128i;
using Mask = Ints;  // true or false for each lane, with the operators &, |, ^ and ~

inline Mask maskOf(u32 bits) { return (all(bits) & Words{1, 2, 4, 8}) == Words{1, 2, 4, 8}; }
inline u32 bitsOf(Mask mask) { return u32(_mm_movemask_ps(Reals(mask))); }
inline Mask negative(Ints a) { return a >> 31; }
inline Mask above(Ints a, Ints b) { return a > b; }
inline Mask above(Words a, Words b) { return a > b; }
inline Words select(Mask mask, Words set, Words clear) {
    return (set & Words(mask)) | (clear & ~Words(mask));
}

// Both give the lowest number for what is out of range.
inline Ints rounded(Reals a) { return Ints(_mm_cvtps_epi32(a)); }
inline Ints truncated(Reals a) { return Ints(_mm_cvttps_epi32(a)); }

// Two numbers, limited to 16 bits, in each lane.
inline Shorts paired(Ints low, Ints high) {
    const V both = _mm_packs_epi32(V(low), V(high));
    return Shorts(_mm_unpacklo_epi16(both, _mm_unpackhi_epi64(both, both)));
}
// Copy one half of each lane into both halves.
inline Halves lowTwice(Halves a) {
    return Halves(_mm_shufflehi_epi16(_mm_shufflelo_epi16(V(a), 0xA0), 0xA0));
}
inline Halves highTwice(Halves a) {
    return Halves(_mm_shufflehi_epi16(_mm_shufflelo_epi16(V(a), 0xF5), 0xF5));
}
// The low half of each lane from one vector, the high half from the other.
inline Halves lowAndHigh(Halves low, Halves high) {
    return Halves((Words(low) & 0xFFFF) | (Words(high) & 0xFFFF0000));
}
// Pixels from their colours, each limited to a byte: red and blue, green and alpha.
inline Words packedBytes(Shorts redBlue, Shorts greenAlpha) {
    const V both = _mm_packus_epi16(V(redBlue), V(greenAlpha));
    return Words(_mm_unpacklo_epi8(both, _mm_unpackhi_epi64(both, both)));
}
// The upper halves of the numbers for the even and the odd lanes.
inline Words highWords(Longs even, Longs odd) { return Words(even >> 32 | (odd & 0xFFFFFFFF00000000)); }

// Only for results that need no rounding, so that it makes no difference whether it is fused.
inline Reals exactMultiplyAdd(Reals a, Reals b, Reals c) { return a * b + c; }
inline Shorts highProduct(Shorts a, Shorts b) { return Shorts(_mm_mulhi_epi16(V(a), V(b))); }
// The dot product of the two halves of each lane.
inline Ints dotProduct(Shorts a, Shorts b) { return Ints(_mm_madd_epi16(V(a), V(b))); }
// The dot product of the two bytes of each half; weights are at most 16.
inline Halves weightedBytes(Words bytes, Halves weights) {
    return (Halves(bytes) & 255) * (weights & 255) + (Halves(bytes) >> 8) * (weights >> 8);
}

// Looks up words in a table of eight.
inline Words lookUp(const void* eight, Ints index) {
    const u32* const table = static_cast<const u32*>(eight);
    return Words{table[index[0]], table[index[1]], table[index[2]], table[index[3]]};
}

// Loads four words for each lane, starting at its index: words[i] gets the i-th of each.
inline void gatherQuads(const void* start, const i32* index, Words (&words)[4]) {
    Reals rows[4];
    for (int i = 0; i < 4; i++)
        rows[i] = Reals(quadAt(start, index[i]));
    _MM_TRANSPOSE4_PS(rows[0], rows[1], rows[2], rows[3]);
    for (int i = 0; i < 4; i++)
        words[i] = Words(rows[i]);
}

}  // namespace
}  // namespace platform::raster

#include "platform/gfx/raster/cells/pipeline.h"

void platform::raster::paintCellsWithSse2(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    paintCells(paint, shapes, tile);
}
