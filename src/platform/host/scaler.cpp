#include "platform/host/scaler.h"

#include <emmintrin.h>

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr i32 shareBits = 7,
              whole = 1 << shareBits;  // a colour's difference times its share fits into 16 bits

// The second colour's share of a difference, for eight bytes that are widened to 16 bits.
__m128i part(__m128i difference, __m128i share) {
    const __m128i product = _mm_mullo_epi16(difference, share);
    return _mm_srai_epi16(_mm_add_epi16(product, _mm_set1_epi16(whole / 2)), shareBits);
}

__m128i mix(__m128i first, __m128i second, __m128i share) {
    const __m128i zero = _mm_setzero_si128();
    const auto half = [&](__m128i a, __m128i b) {
        return _mm_add_epi16(a, part(_mm_sub_epi16(b, a), share));
    };
    return _mm_packus_epi16(half(_mm_unpacklo_epi8(first, zero), _mm_unpacklo_epi8(second, zero)),
                            half(_mm_unpackhi_epi8(first, zero), _mm_unpackhi_epi8(second, zero)));
}

void mixLines(const u32* first, const u32* second, i32 share, u32* target, i32 count) {
    const __m128i shares = _mm_set1_epi16(i16(share));
    const auto load = [](const u32* from) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(from)); };
    i32 x = 0;
    for (; x + 4 <= count; x += 4)
        _mm_storeu_si128(reinterpret_cast<__m128i*>(target + x),
                         mix(load(first + x), load(second + x), shares));
    for (; x < count; x++)
        target[x] = u32(_mm_cvtsi128_si32(
            mix(_mm_cvtsi32_si128(i32(first[x])), _mm_cvtsi32_si128(i32(second[x])), shares)));
}

}  // namespace

Scaler::Place::Place(i32 target, i32 targetLength, i32 length) {
    const i64 place = (i64(2 * target + 1) * length * whole / targetLength - whole) / 2;
    const i32 inside = i32(std::clamp<i64>(place, 0, i64(length - 1) * whole));
    first = std::clamp(inside / whole, 0, std::max(length - 2, 0));
    share = inside - first * whole;
}

void Scaler::widen(const u32* line, u32* wide) const {
    const __m128i zero = _mm_setzero_si128();
    for (size_t x = 0; x < columns.size(); x++) {
        const auto [first, share] = columns[x];
        const __m128i both =
            _mm_unpacklo_epi8(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(line + first)), zero);
        const __m128i difference = _mm_sub_epi16(_mm_srli_si128(both, 8), both);
        const __m128i mixed = _mm_add_epi16(both, part(difference, _mm_set1_epi16(i16(share))));
        wide[x] = u32(_mm_cvtsi128_si32(_mm_packus_epi16(mixed, zero)));
    }
}

void Scaler::scale(const u32* picture, Size size, u32* target, Size targetSize, i32 pitch) {
    if (size.width < 2 || size.height < 1)
        return;
    if (from != size || to != targetSize) {
        from = size;
        to = targetSize;
        columns.clear();
        for (i32 x = 0; x < to.width; x++)
            columns.push_back(Place(x, to.width, from.width));
        for (HostVector<u32>& line : lines)
            line.resize(size_t(to.width));
    }
    i32 widened = -2;  // the first of the two lines
    for (i32 y = 0; y < to.height; y++) {
        const auto [first, share] = Place(y, to.height, from.height);
        if (first == widened + 1)
            std::swap(lines[0], lines[1]);
        else if (first != widened)
            widen(picture + first * from.width, lines[0].data());
        if (first != widened)
            widen(picture + std::min(first + 1, from.height - 1) * from.width, lines[1].data());
        widened = first;
        mixLines(lines[0].data(), lines[1].data(), share, target + i64(y) * pitch, to.width);
    }
}

}  // namespace platform
