#pragma once

#include <emmintrin.h>

#include "platform/types.h"

// Columns, the 64 bytes in which drawing memory keeps 8 x 2 words, 16 x 2 halfwords, 16 x 4 bytes or 32 x 4
// half bytes of a picture.
namespace platform::gs {

constexpr u32 columnWidth(u32 bits) { return bits == 32 ? 8 : bits == 4 ? 32 : 16; }
constexpr u32 columnHeight(u32 bits) { return bits >= 16 ? 2 : 4; }

inline __m128i quadwordAt(const u8* from) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(from)); }
inline void setQuadword(u8* to, __m128i value) { _mm_storeu_si128(reinterpret_cast<__m128i*>(to), value); }

// Eight words, and the halfwords and bytes that they consist of.
struct Words {
    __m128i half[2];

    void write(u32* to) const {
        setQuadword(reinterpret_cast<u8*>(to), half[0]);
        setQuadword(reinterpret_cast<u8*>(to + 4), half[1]);
    }

    static Words ofHalfwords(__m128i lower, __m128i upper) {
        return {{_mm_unpacklo_epi16(lower, upper), _mm_unpackhi_epi16(lower, upper)}};
    }
    __m128i lowerHalfwords() const {
        return Words{{_mm_slli_epi32(half[0], 16), _mm_slli_epi32(half[1], 16)}}.upperHalfwords();
    }
    __m128i upperHalfwords() const {
        return _mm_packs_epi32(_mm_srai_epi32(half[0], 16), _mm_srai_epi32(half[1], 16));
    }

    // Even bytes are bytes 0 and 2 of the words, odd ones bytes 1 and 3.
    static Words ofBytes(__m128i even, __m128i odd) {
        return ofHalfwords(_mm_unpacklo_epi8(even, odd), _mm_unpackhi_epi8(even, odd));
    }
    __m128i evenBytes() const {
        const __m128i low = _mm_set1_epi16(255);
        return _mm_packus_epi16(_mm_and_si128(lowerHalfwords(), low), _mm_and_si128(upperHalfwords(), low));
    }
    __m128i oddBytes() const {
        return _mm_packus_epi16(_mm_srli_epi16(lowerHalfwords(), 8), _mm_srli_epi16(upperHalfwords(), 8));
    }
};

// Two rows of words, which alternate in memory in pairs of words.
struct Column {
    Words row[2];

    static Column read(const u8* from) {
        const __m128i a = quadwordAt(from), b = quadwordAt(from + 16);
        const __m128i c = quadwordAt(from + 32), d = quadwordAt(from + 48);
        return {{{{_mm_unpacklo_epi64(a, b), _mm_unpacklo_epi64(c, d)}},
                 {{_mm_unpackhi_epi64(a, b), _mm_unpackhi_epi64(c, d)}}}};
    }
    void write(u8* to) const {
#pragma GCC unroll 2
        for (u32 i = 0; i < 2; i++) {
            setQuadword(to + 32 * i, _mm_unpacklo_epi64(row[0].half[i], row[1].half[i]));
            setQuadword(to + 32 * i + 16, _mm_unpackhi_epi64(row[0].half[i], row[1].half[i]));
        }
    }
};

// Half bytes as bytes, the lower one of each pair first.
struct Spread {
    __m128i first, second;

    explicit Spread(__m128i pairs) {
        const __m128i low = _mm_set1_epi8(15);
        const __m128i even = _mm_and_si128(pairs, low), odd = _mm_and_si128(_mm_srli_epi16(pairs, 4), low);
        first = _mm_unpacklo_epi8(even, odd);
        second = _mm_unpackhi_epi8(even, odd);
    }
};

// With bytes and half bytes, rows y and y + 2 share their words. In one of the two rows neighbouring groups
// of four pixels are swapped: in the lower one, or in odd columns in the upper one.
inline __m128i turned(__m128i row, bool turns) { return turns ? _mm_shuffle_epi32(row, 0xB1) : row; }

template <u32 bits>
Column columnFromRows(const u8* rows, u32 rowBytes, bool odd) {
    Column column;
#pragma GCC unroll 2
    for (u32 y = 0; y < 2; y++, rows += rowBytes) {
        const __m128i upper = quadwordAt(rows);
        if constexpr (bits == 32) {
            column.row[y] = {{upper, quadwordAt(rows + 16)}};
        } else if constexpr (bits == 16) {
            column.row[y] = Words::ofHalfwords(upper, quadwordAt(rows + 16));
        } else if constexpr (bits == 8) {
            column.row[y] = Words::ofBytes(turned(upper, odd), turned(quadwordAt(rows + 2 * rowBytes), !odd));
        } else {
            const Spread a(upper), b(quadwordAt(rows + 2 * rowBytes));
            const auto both = [&](__m128i above, __m128i below) {
                return _mm_or_si128(turned(above, odd), _mm_slli_epi16(turned(below, !odd), 4));
            };
            const __m128i left = both(a.first, b.first), right = both(a.second, b.second);
            column.row[y] = Words::ofBytes(_mm_unpacklo_epi64(left, right), _mm_unpackhi_epi64(left, right));
        }
    }
    return column;
}

// Writes rows of words or bytes; half bytes become a byte each.
template <u32 bits>
void rowsFromColumn(const Column& column, bool odd, u8* rows, u32 rowBytes) {
#pragma GCC unroll 2
    for (u32 y = 0; y < 2; y++, rows += rowBytes) {
        const Words& words = column.row[y];
        u8* const below = rows + 2 * rowBytes;
        if constexpr (bits == 32) {
            setQuadword(rows, words.half[0]);
            setQuadword(rows + 16, words.half[1]);
        } else if constexpr (bits == 8) {
            setQuadword(rows, turned(words.evenBytes(), odd));
            setQuadword(below, turned(words.oddBytes(), !odd));
        } else {
            const __m128i low = _mm_set1_epi8(15), even = words.evenBytes(), rest = words.oddBytes();
            const __m128i pixels[2] = {_mm_unpacklo_epi64(even, rest), _mm_unpackhi_epi64(even, rest)};
            for (u32 i = 0; i < 2; i++) {
                setQuadword(rows + 16 * i, turned(_mm_and_si128(pixels[i], low), odd));
                setQuadword(below + 16 * i, turned(_mm_and_si128(_mm_srli_epi16(pixels[i], 4), low), !odd));
            }
        }
    }
}

}  // namespace platform::gs
