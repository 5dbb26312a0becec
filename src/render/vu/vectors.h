#pragma once

#include <emmintrin.h>

#include "platform/types.h"

// The arithmetic of the vector unit's programs, on four numbers at once.
namespace corvanta::vu {

template <int lane>
__m128 spread(__m128 v) {
    return _mm_shuffle_ps(v, v, _MM_SHUFFLE(lane, lane, lane, lane));
}

inline __m128 load(const Quadword& q) { return _mm_load_ps(q.real); }
inline __m128 loadIntegers(const Quadword& q) {
    return _mm_cvtepi32_ps(_mm_load_si128(reinterpret_cast<const __m128i*>(&q)));
}
inline void store(Quadword& to, __m128 v) { _mm_store_ps(to.real, v); }
inline void store(Quadword& to, __m128i v) { _mm_store_si128(reinterpret_cast<__m128i*>(&to), v); }

// platform::toFixed4 for four numbers.
inline __m128i toFixed4(__m128 v) {
    v = _mm_mul_ps(v, _mm_set1_ps(16));
    // Numbers that are too large become the least integer, whose bits are the opposite of the greatest one's.
    const __m128i tooLarge = _mm_castps_si128(_mm_cmpge_ps(v, _mm_set1_ps(0x1p31f)));
    return _mm_xor_si128(_mm_cvttps_epi32(v), tooLarge);
}

// Of x, y and z, in all four lanes.
inline __m128 dot3(__m128 a, __m128 b) {
    const __m128 products = _mm_mul_ps(a, b);
    return _mm_add_ps(_mm_add_ps(spread<0>(products), spread<1>(products)), spread<2>(products));
}
inline __m128 length3(__m128 v) { return _mm_sqrt_ps(dot3(v, v)); }

// A vector without length stays as it is.
inline __m128 normalise3(__m128 v) { return _mm_div_ps(v, _mm_max_ps(length3(v), _mm_set1_ps(1e-18f))); }

// Rows of a matrix that is applied to row vectors.
struct Rows {
    __m128 row[4];

    static Rows at(const Quadword* first) {
        return {{load(first[0]), load(first[1]), load(first[2]), load(first[3])}};
    }

    __m128 turn(__m128 v) const {
        return _mm_add_ps(_mm_add_ps(_mm_mul_ps(spread<0>(v), row[0]), _mm_mul_ps(spread<1>(v), row[1])),
                          _mm_mul_ps(spread<2>(v), row[2]));
    }
    __m128 move(__m128 point) const { return _mm_add_ps(turn(point), row[3]); }
};

}  // namespace corvanta::vu
