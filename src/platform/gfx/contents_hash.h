#pragma once

#include <algorithm>
#include <array>
#include <cstring>

#include "platform/types.h"

// 64-bit hashes that tell contents apart; never stored.
namespace platform::gs {

constexpr u64 foldedProduct(u64 a, u64 b) {
    const unsigned __int128 product = (unsigned __int128)a * b;
    return u64(product) ^ u64(product >> 64);
}

constexpr u64 mix(u64 a, u64 b) { return foldedProduct(a ^ 0x9E3779B97F4A7C15, b ^ 0xD1B54A32D192ED03); }

// Hashes up to 1024 bytes, in whole quadwords. Each is mixed with keys of its own and the results are added,
// so that none has to wait for another.
inline u64 contentsHash(const void* data, u32 bytes) {
    static constexpr auto keys = [] {
        std::array<u64, 128> all;
        for (u64 i = 0; i < all.size(); i++)
            all[i] = mix(mix(i, 1), 2);
        return all;
    }();
    u64 sum = bytes;
#pragma GCC unroll 16
    for (u32 i = 0; i < bytes / 8; i += 2) {
        u64 word[2];
        std::memcpy(word, static_cast<const u8*>(data) + 8 * i, 16);
        sum += foldedProduct(word[0] ^ keys[i], word[1] ^ keys[i + 1]);
    }
    return mix(sum, 0);
}

// Hashes any number of quadwords.
inline u64 longHash(const Quadword* data, u32 quadwords) {
    constexpr u32 longest = 64;
    u64 hash = 0;
    for (u32 i = 0; i < quadwords; i += longest)
        hash = mix(hash, contentsHash(data + i, 16 * std::min(longest, quadwords - i)));
    return hash;
}

}  // namespace platform::gs
