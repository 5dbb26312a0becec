#include "platform/gfx/raster/cells/shared.h"

BEGIN_INSTRUCTIONS("avx2,fma,bmi,bmi2,lzcnt")

namespace platform::raster {
constexpr u32 lanes = 8;
}

#include "platform/gfx/raster/cells/vectors.h"

namespace platform::raster {
namespace {

using V = __m256i;
using Mask = Ints;  // only the signs count

inline Mask maskOf(u32 bits) { return Mask(all(bits) << Words{31, 30, 29, 28, 27, 26, 25, 24}); }
inline u32 bitsOf(Mask mask) { return u32(_mm256_movemask_ps(Reals(mask))); }
inline Mask negative(Ints a) { return a; }
inline Mask above(Ints a, Ints b) { return a > b; }
inline Mask above(Words a, Words b) { return a > b; }
inline Words select(Mask mask, Words set, Words clear) {
    return Words(_mm256_blendv_ps(Reals(clear), Reals(set), Reals(mask)));
}

inline Ints rounded(Reals a) { return Ints(_mm256_cvtps_epi32(a)); }
inline Ints truncated(Reals a) { return Ints(_mm256_cvttps_epi32(a)); }

inline V shuffled(V bytes, i32 a, i32 b, i32 c, i32 d) {
    return _mm256_shuffle_epi8(bytes, _mm256_setr_epi32(a, b, c, d, a, b, c, d));
}
inline Shorts paired(Ints low, Ints high) {
    return Shorts(
        shuffled(_mm256_packs_epi32(V(low), V(high)), 0x09080100, 0x0B0A0302, 0x0D0C0504, 0x0F0E0706));
}
inline Halves lowTwice(Halves a) {
    return Halves(shuffled(V(a), 0x01000100, 0x05040504, 0x09080908, 0x0D0C0D0C));
}
inline Halves highTwice(Halves a) {
    return Halves(shuffled(V(a), 0x03020302, 0x07060706, 0x0B0A0B0A, 0x0F0E0F0E));
}
inline Halves lowAndHigh(Halves low, Halves high) {
    return Halves(_mm256_blend_epi16(V(low), V(high), 0xAA));
}
inline Words packedBytes(Shorts redBlue, Shorts greenAlpha) {
    return Words(shuffled(_mm256_packus_epi16(V(redBlue), V(greenAlpha)), 0x09010800, 0x0B030A02, 0x0D050C04,
                          0x0F070E06));
}
inline Words highWords(Longs even, Longs odd) {
    return Words(_mm256_blend_epi32(V(even >> 32), V(odd), 0xAA));
}

inline Reals exactMultiplyAdd(Reals a, Reals b, Reals c) { return _mm256_fmadd_ps(a, b, c); }
inline Shorts highProduct(Shorts a, Shorts b) { return Shorts(_mm256_mulhi_epi16(V(a), V(b))); }
inline Ints dotProduct(Shorts a, Shorts b) { return Ints(_mm256_madd_epi16(V(a), V(b))); }
inline Halves weightedBytes(Words bytes, Halves weights) {
    return Halves(_mm256_maddubs_epi16(V(bytes), V(weights)));
}

inline Words lookUp(const void* eight, Ints index) {
    return Words(_mm256_permutevar8x32_epi32(_mm256_load_si256(static_cast<const V*>(eight)), V(index)));
}

inline void gatherQuads(const void* start, const i32* index, Words (&words)[4]) {
    const auto two = [&](int i) {
        return _mm256_set_m128i(quadAt(start, index[i + 4]), quadAt(start, index[i]));
    };
    const V a = two(0), b = two(1), c = two(2), d = two(3);
    const V left[2] = {_mm256_unpacklo_epi32(a, b), _mm256_unpacklo_epi32(c, d)};
    const V right[2] = {_mm256_unpackhi_epi32(a, b), _mm256_unpackhi_epi32(c, d)};
    words[0] = Words(_mm256_unpacklo_epi64(left[0], left[1]));
    words[1] = Words(_mm256_unpackhi_epi64(left[0], left[1]));
    words[2] = Words(_mm256_unpacklo_epi64(right[0], right[1]));
    words[3] = Words(_mm256_unpackhi_epi64(right[0], right[1]));
}

}  // namespace
}  // namespace platform::raster

#include "platform/gfx/raster/cells/pipeline.h"

void platform::raster::paintCellsWithAvx2(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    paintCells(paint, shapes, tile);
}

END_INSTRUCTIONS
