#include "platform/gfx/unpack.h"

#include <emmintrin.h>

#include <algorithm>
#include <cstring>

#include "platform/packets.h"

namespace platform::vif1 {
namespace {

__m128i load(const Quadword& from) { return _mm_load_si128(reinterpret_cast<const __m128i*>(&from)); }
void store(__m128i vector, Quadword& to) { _mm_store_si128(reinterpret_cast<__m128i*>(&to), vector); }

// What the mask word makes of one vector: bits from the data, fixed ones and those that stay in memory.
struct Blend {
    __m128i data, fixed, memory;

    Blend() = default;
    Blend(const UnpackSetup& setup, u32 inCycle) {
        // Two bits for each element: 0 the data, 1 the row, 2 the column, 3 memory.
        const __m128i choices =
            _mm_set1_epi32(i32(setup.mask >> 8 * inCycle)) & _mm_setr_epi32(3, 12, 48, 192);
        const auto chosen = [&](i32 n) {
            return _mm_cmpeq_epi32(choices, _mm_setr_epi32(n, n << 2, n << 4, n << 6));
        };
        data = chosen(0);
        fixed = (chosen(1) & _mm_loadu_si128(reinterpret_cast<const __m128i*>(setup.row))) |
                (chosen(2) & _mm_set1_epi32(i32(setup.column[inCycle])));
        memory = chosen(3);
    }

    void apply(__m128i vector, Quadword& to) const {
        const __m128i kept = _mm_and_si128(load(to), memory);
        store(_mm_or_si128(_mm_and_si128(vector, data), _mm_or_si128(fixed, kept)), to);
    }
};

// Calls put(quadword, vector's number, its place in the cycle) for each vector.
template <class Put>
void forVectors(const UnpackSetup& setup, u32 count, Quadword (&memory)[1024], u32 address, Put&& put) {
    if (setup.write == 1) {  // the usual case: every third or fourth quadword
        for (u32 i = 0, step = setup.cycle; i < count; i++, address += step)
            put(memory[address & 1023], i, 0);
        return;
    }
    const u32 inRow = setup.write ? setup.write : 256;
    for (u32 i = 0, inCycle = 0; i < count; i++) {
        put(memory[address & 1023], i, inCycle);
        address++;
        if (++inCycle == inRow) {
            inCycle = 0;
            address += setup.cycle - inRow;
        }
    }
}

template <u32 words>
void unpackMasked(const UnpackSetup& setup, u32 count, const u32* data, Quadword (&memory)[1024],
                  u32 address) {
    Blend blends[4];
    for (u32 i = 0; i < (setup.write == 1 ? 1 : std::size(blends)); i++)
        blends[i] = Blend(setup, i);
    forVectors(setup, count, memory, address, [&](Quadword& to, u32 i, u32 inCycle) {
        const u32* const from = data + words * i;
        __m128i vector = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(from));
        if (words == 3)
            vector = _mm_unpacklo_epi64(vector, _mm_cvtsi32_si128(i32(from[2])));
        blends[std::min(inCycle, 3u)].apply(vector, to);
    });
}

void unpackWhole(const UnpackSetup& setup, u32 count, const u32* data, Quadword (&memory)[1024],
                 u32 address) {
    forVectors(setup, count, memory, address,
               [&](Quadword& to, u32 i, u32) { std::memcpy(&to, data + 4 * i, 16); });
}

template <bool isSigned>
void unpackBytes(const UnpackSetup& setup, u32 count, const u32* data, Quadword (&memory)[1024],
                 u32 address) {
    forVectors(setup, count, memory, address, [&](Quadword& to, u32 i, u32) {
        __m128i vector = _mm_cvtsi32_si128(i32(data[i]));
        vector = _mm_unpacklo_epi8(vector, vector);
        vector = _mm_unpacklo_epi16(vector, vector);  // each byte fills its word
        store(isSigned ? _mm_srai_epi32(vector, 24) : _mm_srli_epi32(vector, 24), to);
    });
}

}  // namespace

void unpack(const UnpackSetup& setup, u32 code, const u32* data, Quadword (&memory)[1024], u32 start) {
    const u32 number = code >> 16 & 0xFF, count = number ? number : 256, address = start + (code & 0x3FF);
    switch (code & 0x7F000000) {
        case vif::unpackV4_32(0, 0):
            return unpackWhole(setup, count, data, memory, address);
        case vif::unpackV3_32(0, 0):
            return unpackMasked<3>(setup, count, data, memory, address);
        case vif::unpackV2_32(0, 0):
            return unpackMasked<2>(setup, count, data, memory, address);
        case vif::unpackV4_8(0, 0):
            return code & vif::unsignedBytes ? unpackBytes<false>(setup, count, data, memory, address)
                                             : unpackBytes<true>(setup, count, data, memory, address);
    }
}

}  // namespace platform::vif1
