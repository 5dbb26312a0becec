#pragma once

#include <emmintrin.h>

#include "platform/gs_values.h"

// R, G, B, A bytes of 16- and 24-bit pixels; TEXA says what alpha is.
namespace platform::gs {

inline u32 colourOf24(u32 pixel, u64 texa) {
    return pixel == 0 && TexA::blackIsClear.of(texa) ? 0 : pixel | TexA::alpha0.of(texa) << 24;
}

// The colours of the 16-bit pixels in the lower halves of four words.
inline __m128i coloursOf16(__m128i pixels, u64 texa) {
    const auto all = [](u32 value) { return _mm_set1_epi32(i32(value)); };
    const __m128i red = _mm_and_si128(_mm_slli_epi32(pixels, 3), all(0xF8));
    const __m128i green = _mm_and_si128(_mm_slli_epi32(pixels, 6), all(0xF800));
    const __m128i blue = _mm_and_si128(_mm_slli_epi32(pixels, 9), all(0xF80000));
    const __m128i shifted = _mm_slli_epi32(pixels, 16), second = _mm_srai_epi32(shifted, 31);
    const __m128i alpha = _mm_or_si128(_mm_and_si128(second, all(TexA::alpha1.of(texa) << 24)),
                                       _mm_andnot_si128(second, all(TexA::alpha0.of(texa) << 24)));
    const __m128i clear = _mm_and_si128(_mm_cmpeq_epi32(shifted, _mm_setzero_si128()),
                                        all(TexA::blackIsClear.of(texa) ? 0xFFFFFFFF : 0));
    return _mm_andnot_si128(clear, _mm_or_si128(_mm_or_si128(red, green), _mm_or_si128(blue, alpha)));
}
inline u32 colourOf16(u32 pixel, u64 texa) {
    return u32(_mm_cvtsi128_si32(coloursOf16(_mm_cvtsi32_si128(i32(pixel)), texa)));
}

}  // namespace platform::gs
