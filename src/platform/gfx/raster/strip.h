#pragma once

#include <bit>

#include "platform/gfx/raster/shape.h"

namespace platform::raster {

// The parts of the scissor that the triangles of a strip can cover. Most triangles of a model cover no pixel:
// those are sorted out four at a time.
class Strip {
public:
    // Bit i of `wanted` asks for the triangle that begins with vertex i.
    Strip(const Paint& paint, const gs::Vertex* vertices, u64 wanted) {
        const u32 triangles = 64 - u32(std::countl_zero(wanted));
        const __m128i before = _mm_setr_epi32(paint.offsetX - 15, paint.offsetY - 15, 0, 0);
        const __m128i scissor = _mm_load_si128(reinterpret_cast<const __m128i*>(&paint.scissor));
        const __m128i sides = _mm_packs_epi32(scissor, scissor), others = _mm_srli_si128(sides, 4);
        for (u32 i = 0; i < triangles + 2; i++) {
            const __m128i corner = _mm_unpacklo_epi16(_mm_loadu_si32(&vertices[i].x), _mm_setzero_si128());
            const __m128i pixel = _mm_srai_epi32(_mm_sub_epi32(corner, before), 4);
            const __m128i inside = _mm_max_epi16(_mm_packs_epi32(pixel, pixel), sides);
            _mm_storeu_si32(&pixels[i], _mm_min_epi16(inside, others));
        }
        store(&pixels[triangles + 2], _mm_setzero_si128());
        for (u32 i = 0; i < triangles; i += 4) {
            const __m128i a = load(&pixels[i]), b = load(&pixels[i + 1]), c = load(&pixels[i + 2]);
            const __m128i least = _mm_min_epi16(_mm_min_epi16(a, b), c);
            const __m128i greatest = _mm_max_epi16(_mm_max_epi16(a, b), c);
            store(&first[i], least);
            store(&end[i], greatest);
            const __m128i seenBothWays =
                _mm_cmpeq_epi32(_mm_cmpgt_epi16(greatest, least), _mm_set1_epi32(-1));
            seen |= u64(_mm_movemask_ps(_mm_castsi128_ps(seenBothWays))) << i;
        }
        seen &= wanted;
    }

    u64 seen = 0;  // a bit for each triangle that may have pixels

    Box box(i32 triangle) const {
        const __m128i sides =
            _mm_unpacklo_epi32(_mm_loadu_si32(&first[triangle]), _mm_loadu_si32(&end[triangle]));
        Box box;
        _mm_store_si128(reinterpret_cast<__m128i*>(&box), _mm_unpacklo_epi16(sides, _mm_setzero_si128()));
        return box;
    }

private:
    // X and y in 16 bits each.
    u32 pixels[64 + 6];  // the first one at or after each corner, limited to the scissor
    u32 first[64], end[64];

    static __m128i load(const u32* from) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(from)); }
    static void store(u32* to, __m128i four) { _mm_storeu_si128(reinterpret_cast<__m128i*>(to), four); }
};

}  // namespace platform::raster
