#pragma once

#include <emmintrin.h>

#include "platform/gfx/raster/paint.h"

// Four neighbouring pixels at a time. Whole numbers are four lanes of 32 bits; colours are R, G, B, A in
// lanes of 16 bits, two pixels in each half.
namespace platform::raster {

using Whole = __m128i;
using Real = __m128;

struct Colours {
    Whole first, second;
};

inline Whole select(Whole mask, Whole set, Whole clear) {
    return _mm_or_si128(_mm_and_si128(mask, set), _mm_andnot_si128(mask, clear));
}

inline Colours unpack(Whole pixels) {
    const Whole zero = _mm_setzero_si128();
    return {_mm_unpacklo_epi8(pixels, zero), _mm_unpackhi_epi8(pixels, zero)};
}

// One number for each pixel, below 2^15, to all four channels.
inline Colours spread(Whole numbers) {
    const Whole pairs = _mm_or_si128(numbers, _mm_slli_epi32(numbers, 16));
    return {_mm_unpacklo_epi32(pairs, pairs), _mm_unpackhi_epi32(pairs, pairs)};
}

// Coordinates of four texels: U in the lower four lanes of 16 bits, V in the upper ones.
inline Whole wrapped(const TextureLevel& level, Whole at) {
    const auto all = [](const i16* lanes) { return _mm_load_si128(reinterpret_cast<const Whole*>(lanes)); };
    at = _mm_or_si128(_mm_and_si128(at, all(level.keep)), all(level.set));
    return _mm_min_epi16(_mm_max_epi16(at, all(level.low)), all(level.high));
}

class Sampler {
public:
    explicit Sampler(const Paint& p)
        : paint(p), foldU(_mm_set1_epi32(p.fold[0])), foldV(_mm_set1_epi32(p.fold[1])) {}

    // u and v in sixteenths of a texel on the first level.
    [[gnu::always_inline]] Colours nearest(const TextureLevel& level, Real u, Real v) const {
        const Whole at = wrapped(level, texels(_mm_cvtps_epi32(u), _mm_cvtps_epi32(v)));
        const Indices index = places(level, at, at);
        return unpack(_mm_set_epi32(i32(level.texels[index[3]]), i32(level.texels[index[2]]),
                                    i32(level.texels[index[1]]), i32(level.texels[index[0]])));
    }

    [[gnu::always_inline]] Colours linear(const TextureLevel& level, Real u, Real v) const {
        const Whole half = _mm_set1_epi32(8), fraction = _mm_set1_epi32(15);
        const Whole x = _mm_sub_epi32(_mm_cvtps_epi32(u), half), y = _mm_sub_epi32(_mm_cvtps_epi32(v), half);
        const Whole at = texels(x, y), one = _mm_set1_epi16(1);
        const Whole low = wrapped(level, at), high = wrapped(level, _mm_adds_epi16(at, one));
        const Indices upper = places(level, low, low), lower = places(level, low, high);
        const Whole right = _mm_and_si128(x, fraction), down = _mm_and_si128(y, fraction);

        // Mostly the right neighbour comes next in memory, and one load brings both.
        const u32* const from = level.texels;
        if ((_mm_movemask_epi8(_mm_cmpeq_epi16(_mm_add_epi16(low, one), high)) & 0xFF) == 0xFF)
            return mixed(
                right, down, [&](int i) { return pair(from + upper[i]); },
                [&](int i) { return pair(from + lower[i]); });
        const Indices upperRight = places(level, high, low), lowerRight = places(level, high, high);
        return mixed(
            right, down, [&](int i) { return pair(from[upper[i]], from[upperRight[i]]); },
            [&](int i) { return pair(from[lower[i]], from[lowerRight[i]]); });
    }

    // Picks levels by Q, each with linear filter.
    Colours levels(Real u, Real v, Real q) const {
        const Real wanted = _mm_set1_ps(paint.levelBias) - logarithm(q) * _mm_set1_ps(paint.levelScale);
        Whole number = _mm_cvtps_epi32(wanted);  // in sixteenths
        number = _mm_and_si128(number, _mm_cmpgt_epi32(number, _mm_setzero_si128()));
        if (paint.levels == Paint::Levels::Nearest)
            number = _mm_and_si128(_mm_add_epi32(number, _mm_set1_epi32(8)), _mm_set1_epi32(~15));
        alignas(16) i32 each[4];
        _mm_store_si128(reinterpret_cast<Whole*>(each), _mm_srai_epi32(number, 4));
        const Colours part = spread(_mm_and_si128(number, _mm_set1_epi32(15)));
        Colours result = between(each[0], part, u, v);
        if (each[0] == each[1] && each[0] == each[2] && each[0] == each[3])
            return result;
        for (int i = 1; i < 4; i++) {
            const Colours other = between(each[i], part, u, v);
            const Whole lane = _mm_cmpeq_epi32(_mm_set_epi32(3, 2, 1, 0), _mm_set1_epi32(i));
            result.first = select(_mm_unpacklo_epi32(lane, lane), other.first, result.first);
            result.second = select(_mm_unpackhi_epi32(lane, lane), other.second, result.second);
        }
        return result;
    }

private:
    const Paint& paint;
    const Whole foldU, foldV;

    struct Indices {
        u64 first, second;  // two each
        u32 operator[](int i) const { return u32((i < 2 ? first : second) >> (i % 2 * 32)); }
    };
    static Whole pair(const u32* texels) {
        return _mm_unpacklo_epi8(_mm_loadl_epi64(reinterpret_cast<const Whole*>(texels)),
                                 _mm_setzero_si128());
    }
    static Whole pair(u32 left, u32 right) {
        return _mm_unpacklo_epi8(
            _mm_unpacklo_epi32(_mm_cvtsi32_si128(i32(left)), _mm_cvtsi32_si128(i32(right))),
            _mm_setzero_si128());
    }

    Whole texels(Whole u, Whole v) const {
        return _mm_packs_epi32(_mm_and_si128(_mm_srai_epi32(u, 4), foldU),
                               _mm_and_si128(_mm_srai_epi32(v, 4), foldV));
    }

    // Indices of the texels at the first's U and the second's V.
    static Indices places(const TextureLevel& level, Whole u, Whole v) {
        const Whole all = _mm_madd_epi16(_mm_unpacklo_epi16(u, _mm_unpackhi_epi64(v, v)),
                                         _mm_set1_epi32(1 | level.stride << 16));
        return {u64(_mm_cvtsi128_si64(all)), u64(_mm_cvtsi128_si64(_mm_unpackhi_epi64(all, all)))};
    }

    // Mixes the upper and the lower pair of texels of each pixel, then the left and the right one of the
    // result. The weights are sixteenths.
    template <class Upper, class Lower>
    [[gnu::always_inline]] static Colours mixed(Whole right, Whole down, Upper&& upper, Lower&& lower) {
        const Colours weightsDown = spread(down);
        const Colours rights = spread(right);
        const auto one = [&](int i, Whole weight, Whole across) {
            const Whole top = upper(i);
            const Whole sum =
                _mm_add_epi16(_mm_slli_epi16(top, 4), _mm_mullo_epi16(_mm_sub_epi16(lower(i), top), weight));
            return _mm_mullo_epi16(sum, across);
        };
        const auto two = [&](int i, Whole weights, Whole toRight) {
            const Whole toLeft = _mm_sub_epi16(_mm_set1_epi16(16), toRight);
            const Whole a = one(i, _mm_unpacklo_epi64(weights, weights), _mm_unpacklo_epi64(toLeft, toRight));
            const Whole b =
                one(i + 1, _mm_unpackhi_epi64(weights, weights), _mm_unpackhi_epi64(toLeft, toRight));
            return _mm_srli_epi16(_mm_add_epi16(_mm_unpacklo_epi64(a, b), _mm_unpackhi_epi64(a, b)), 8);
        };
        return {two(0, weightsDown.first, rights.first), two(2, weightsDown.second, rights.second)};
    }

    [[gnu::noinline, gnu::flatten]] Colours between(i32 number, const Colours& part, Real u, Real v) const {
        const TextureLevel& upper = paint.level[number < paint.lastLevel ? number : paint.lastLevel];
        const Real scale = _mm_set1_ps(upper.scale);
        const Colours near = linear(upper, u * scale, v * scale);
        const Whole parts = _mm_or_si128(part.first, part.second);
        if (number >= paint.lastLevel ||
            _mm_movemask_epi8(_mm_cmpeq_epi8(parts, _mm_setzero_si128())) == 0xFFFF)
            return near;
        const TextureLevel& lower = paint.level[number + 1];
        const Real lowerScale = _mm_set1_ps(lower.scale);
        const Colours far = linear(lower, u * lowerScale, v * lowerScale);
        const auto mix = [](Whole a, Whole b, Whole f) {
            return _mm_srli_epi16(
                _mm_add_epi16(_mm_slli_epi16(a, 4), _mm_mullo_epi16(_mm_sub_epi16(b, a), f)), 4);
        };
        return {mix(near.first, far.first, part.first), mix(near.second, far.second, part.second)};
    }

    static Real logarithm(Real value) {
        const Whole bits = _mm_and_si128(_mm_castps_si128(value), _mm_set1_epi32(0x7FFFFFFF));
        const Real one = _mm_set1_ps(1);
        const Real part = _mm_castsi128_ps(_mm_or_si128(_mm_and_si128(bits, _mm_set1_epi32(0x7FFFFF)),
                                                        _mm_castps_si128(one))) -
                          one;
        const Real whole = _mm_cvtepi32_ps(_mm_sub_epi32(_mm_srli_epi32(bits, 23), _mm_set1_epi32(127)));
        return whole + (part + part * (one - part) * _mm_set1_ps(0.34375f));
    }
};

}  // namespace platform::raster
