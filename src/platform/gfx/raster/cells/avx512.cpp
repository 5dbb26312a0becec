#include "platform/gfx/raster/cells/shared.h"

BEGIN_INSTRUCTIONS("avx512f,avx512bw,avx512dq,avx512vl,bmi,bmi2,lzcnt")

namespace platform::raster {
constexpr u32 lanes = 16;
}

#include "platform/gfx/raster/cells/vectors.h"

namespace platform::raster {
namespace {

using V = __m512i;
using Mask = __mmask16;

inline Mask maskOf(u32 bits) { return Mask(bits); }
inline u32 bitsOf(Mask mask) { return mask; }
inline Mask negative(Ints a) { return _mm512_movepi32_mask(V(a)); }
inline Mask above(Ints a, Ints b) { return _mm512_cmpgt_epi32_mask(V(a), V(b)); }
inline Mask above(Words a, Words b) { return _mm512_cmpgt_epu32_mask(V(a), V(b)); }
inline Words select(Mask mask, Words set, Words clear) {
    return Words(_mm512_mask_blend_epi32(mask, V(clear), V(set)));
}

inline Ints rounded(Reals a) { return Ints(_mm512_cvtps_epi32(a)); }
inline Ints truncated(Reals a) { return Ints(_mm512_cvttps_epi32(a)); }

inline Shorts paired(Ints low, Ints high) {
    const V order = _mm512_set4_epi32(0x0F0E0706, 0x0D0C0504, 0x0B0A0302, 0x09080100);
    return Shorts(_mm512_shuffle_epi8(_mm512_packs_epi32(V(low), V(high)), order));
}
inline Halves lowTwice(Halves a) {
    return Halves(
        _mm512_shuffle_epi8(V(a), _mm512_set4_epi32(0x0D0C0D0C, 0x09080908, 0x05040504, 0x01000100)));
}
inline Halves highTwice(Halves a) {
    return Halves(
        _mm512_shuffle_epi8(V(a), _mm512_set4_epi32(0x0F0E0F0E, 0x0B0A0B0A, 0x07060706, 0x03020302)));
}
inline Halves lowAndHigh(Halves low, Halves high) {
    return Halves(_mm512_mask_blend_epi16(0xAAAAAAAA, V(low), V(high)));
}
inline Words packedBytes(Shorts redBlue, Shorts greenAlpha) {
    const V order = _mm512_set4_epi32(0x0F070E06, 0x0D050C04, 0x0B030A02, 0x09010800);
    return Words(_mm512_shuffle_epi8(_mm512_packus_epi16(V(redBlue), V(greenAlpha)), order));
}
inline Words highWords(Longs even, Longs odd) {
    return Words(_mm512_mask_shuffle_epi32(V(odd), 0x5555, V(even), _MM_PERM_DDBB));
}

inline Reals exactMultiplyAdd(Reals a, Reals b, Reals c) { return _mm512_fmadd_ps(a, b, c); }
inline Shorts highProduct(Shorts a, Shorts b) { return Shorts(_mm512_mulhi_epi16(V(a), V(b))); }
inline Ints dotProduct(Shorts a, Shorts b) { return Ints(_mm512_madd_epi16(V(a), V(b))); }
inline Halves weightedBytes(Words bytes, Halves weights) {
    return Halves(_mm512_maddubs_epi16(V(bytes), V(weights)));
}

inline Words lookUp(const void* eight, Ints index) {
    const __m256i table = _mm256_load_si256(static_cast<const __m256i*>(eight));
    return Words(_mm512_permutexvar_epi32(V(index), _mm512_castsi256_si512(table)));
}

inline void gatherQuads(const void* start, const i32* index, Words (&words)[4]) {
    const auto four = [&](int i) {
        const V two = _mm512_inserti32x4(_mm512_castsi128_si512(quadAt(start, index[i])),
                                         quadAt(start, index[i + 4]), 1);
        const V three = _mm512_inserti32x4(two, quadAt(start, index[i + 8]), 2);
        return _mm512_inserti32x4(three, quadAt(start, index[i + 12]), 3);
    };
    const V a = four(0), b = four(1), c = four(2), d = four(3);
    const V left[2] = {_mm512_unpacklo_epi32(a, b), _mm512_unpacklo_epi32(c, d)};
    const V right[2] = {_mm512_unpackhi_epi32(a, b), _mm512_unpackhi_epi32(c, d)};
    words[0] = Words(_mm512_unpacklo_epi64(left[0], left[1]));
    words[1] = Words(_mm512_unpackhi_epi64(left[0], left[1]));
    words[2] = Words(_mm512_unpacklo_epi64(right[0], right[1]));
    words[3] = Words(_mm512_unpackhi_epi64(right[0], right[1]));
}

}  // namespace
}  // namespace platform::raster

#include "platform/gfx/raster/cells/pipeline.h"

void platform::raster::paintCellsWithAvx512(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    paintCells(paint, shapes, tile);
}

END_INSTRUCTIONS
