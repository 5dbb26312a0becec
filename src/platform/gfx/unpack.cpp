#include "platform/gfx/unpack.h"

#include <algorithm>
#include <cstring>

#include "platform/packets.h"

namespace platform::vif1 {
namespace {

// What the mask word makes of one vector: bits from the data, fixed ones and those that stay in memory.
struct Blend {
    Quadword data, fixed, memory;

    Blend(const UnpackSetup& setup, u32 inCycle) : data{}, fixed{}, memory{} {
        for (u32 element = 0; element < 4; element++) {
            switch (setup.mask >> (2 * element + 8 * inCycle) & 3) {
                case 0:
                    data.word[element] = ~0u;
                    break;
                case 1:
                    fixed.word[element] = setup.row[element];
                    break;
                case 2:
                    fixed.word[element] = setup.column[inCycle];
                    break;
                default:
                    memory.word[element] = ~0u;
            }
        }
    }

    void apply(const Quadword& vector, Quadword& to) const {
        for (u32 i = 0; i < 2; i++)
            to.half[i] = (vector.half[i] & data.half[i]) | fixed.half[i] | (to.half[i] & memory.half[i]);
    }
};

// Calls put(quadword, vector's number, its place in the cycle) for each vector.
template <class Put>
void forVectors(const UnpackSetup& setup, u32 count, Quadword (&memory)[1024], u32 address, Put&& put) {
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
    const Blend blends[4] = {{setup, 0}, {setup, 1}, {setup, 2}, {setup, 3}};
    forVectors(setup, count, memory, address, [&](Quadword& to, u32 i, u32 inCycle) {
        Quadword vector = {};
        std::memcpy(&vector, data + words * i, 4 * words);
        blends[std::min(inCycle, 3u)].apply(vector, to);
    });
}

void unpackWhole(const UnpackSetup& setup, u32 count, const u32* data, Quadword (&memory)[1024],
                 u32 address) {
    if (setup.cycle != setup.write) {
        forVectors(setup, count, memory, address,
                   [&](Quadword& to, u32 i, u32) { std::memcpy(&to, data + 4 * i, 16); });
        return;
    }
    const u32 first = address & 1023, beforeEnd = std::min(count, 1024 - first);
    std::memcpy(memory + first, data, beforeEnd * 16);
    std::memcpy(memory, data + beforeEnd * 4, (count - beforeEnd) * 16);
}

template <class Byte>
void unpackBytes(const UnpackSetup& setup, u32 count, const u32* data, Quadword (&memory)[1024],
                 u32 address) {
    const Byte* const bytes = reinterpret_cast<const Byte*>(data);
    forVectors(setup, count, memory, address, [&](Quadword& to, u32 i, u32) {
        for (u32 element = 0; element < 4; element++)
            to.word[element] = u32(i32(bytes[4 * i + element]));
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
            return code & vif::unsignedBytes ? unpackBytes<u8>(setup, count, data, memory, address)
                                             : unpackBytes<i8>(setup, count, data, memory, address);
    }
}

}  // namespace platform::vif1
