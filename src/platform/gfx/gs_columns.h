#pragma once

#include <emmintrin.h>

#include "platform/types.h"

// Whole columns, the 64 bytes in which drawing memory keeps 8 x 2 words or 16 x 4 bytes of a picture.
namespace platform::gs {

inline __m128i quadwordAt(const u8* from) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(from)); }
inline void setQuadword(u8* to, __m128i value) { _mm_storeu_si128(reinterpret_cast<__m128i*>(to), value); }

// Pairs of words of both rows, in turn.
inline void writeColumn(u8* column, __m128i upperLeft, __m128i upperRight, __m128i lowerLeft,
                        __m128i lowerRight) {
    setQuadword(column, _mm_unpacklo_epi64(upperLeft, lowerLeft));
    setQuadword(column + 16, _mm_unpackhi_epi64(upperLeft, lowerLeft));
    setQuadword(column + 32, _mm_unpacklo_epi64(upperRight, lowerRight));
    setQuadword(column + 48, _mm_unpackhi_epi64(upperRight, lowerRight));
}

inline void columnFromWords(u8* column, const u8* rows, u32 rowBytes) {
    const u8* const lower = rows + rowBytes;
    writeColumn(column, quadwordAt(rows), quadwordAt(rows + 16), quadwordAt(lower), quadwordAt(lower + 16));
}

inline void wordsFromColumn(const u8* column, u8* rows, u32 rowBytes) {
    for (u32 half = 0; half < 32; half += 16) {
        const __m128i a = quadwordAt(column + 2 * half), b = quadwordAt(column + 2 * half + 16);
        setQuadword(rows + half, _mm_unpacklo_epi64(a, b));
        setQuadword(rows + rowBytes + half, _mm_unpackhi_epi64(a, b));
    }
}

// A word takes bytes x and x + 8 of rows y and y + 2. In the two lower rows, or in odd columns the two upper
// ones, neighbouring groups of four have changed places.
inline void columnFromBytes(u8* column, bool odd, const u8* rows, u32 rowBytes) {
    __m128i words[2][2];
    for (u32 y = 0; y < 2; y++) {
        __m128i upper = quadwordAt(rows + y * rowBytes), lower = quadwordAt(rows + (y + 2) * rowBytes);
        __m128i& turned = odd ? upper : lower;
        turned = _mm_shuffle_epi32(turned, 0xB1);
        const __m128i left = _mm_unpacklo_epi8(upper, lower), right = _mm_unpackhi_epi8(upper, lower);
        words[y][0] = _mm_unpacklo_epi16(left, right);
        words[y][1] = _mm_unpackhi_epi16(left, right);
    }
    writeColumn(column, words[0][0], words[0][1], words[1][0], words[1][1]);
}

inline void bytesFromColumn(const u8* column, bool odd, u8* rows, u32 rowBytes) {
    const __m128i a = quadwordAt(column), b = quadwordAt(column + 16);
    const __m128i c = quadwordAt(column + 32), d = quadwordAt(column + 48);
    const __m128i words[2][2] = {{_mm_unpacklo_epi64(a, b), _mm_unpacklo_epi64(c, d)},
                                 {_mm_unpackhi_epi64(a, b), _mm_unpackhi_epi64(c, d)}};
    const __m128i low = _mm_set1_epi16(255);
    for (u32 y = 0; y < 2; y++) {
        const __m128i left = _mm_packs_epi32(_mm_srai_epi32(_mm_slli_epi32(words[y][0], 16), 16),
                                             _mm_srai_epi32(_mm_slli_epi32(words[y][1], 16), 16));
        const __m128i right =
            _mm_packs_epi32(_mm_srai_epi32(words[y][0], 16), _mm_srai_epi32(words[y][1], 16));
        __m128i upper = _mm_packus_epi16(_mm_and_si128(left, low), _mm_and_si128(right, low));
        __m128i lower = _mm_packus_epi16(_mm_srli_epi16(left, 8), _mm_srli_epi16(right, 8));
        __m128i& turned = odd ? upper : lower;
        turned = _mm_shuffle_epi32(turned, 0xB1);
        setQuadword(rows + y * rowBytes, upper);
        setQuadword(rows + (y + 2) * rowBytes, lower);
    }
}

}  // namespace platform::gs
