#pragma once

#include <cstring>

#include "platform/types.h"

// 64-bit hashes that tell contents apart; never stored.
namespace platform::gs {

inline u64 mix(u64 a, u64 b) {
    const unsigned __int128 product = (unsigned __int128)(a ^ 0x9E3779B97F4A7C15) * (b ^ 0xD1B54A32D192ED03);
    return u64(product) ^ u64(product >> 64);
}

// Of whole pairs of quadwords.
inline u64 contentsHash(const void* data, u32 bytes) {
    u64 lane[2] = {bytes, ~u64(bytes)};
    for (u32 at = 0; at < bytes; at += 32) {
        u64 word[4];
        std::memcpy(word, static_cast<const u8*>(data) + at, 32);
        lane[0] = mix(lane[0] ^ word[0], word[1]);
        lane[1] = mix(lane[1] ^ word[2], word[3]);
    }
    return mix(lane[0], lane[1]);
}

}  // namespace platform::gs
