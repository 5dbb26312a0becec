#pragma once

#include <algorithm>
#include <random>
#include <vector>

#include "platform/gfx/gs_memory.h"
#include "platform/gs_values.h"
#include "platform/host_heap.h"

// Transfers of pictures into drawing memory, as the drawing registers start them.
namespace platform::testing {

constexpr u32 formats[] = {gs::CT32, gs::CT24, gs::CT16, gs::CT16S, gs::T8,  gs::T4,  gs::T8H,
                           gs::T4HL, gs::T4HH, gs::Z32,  gs::Z24,   gs::Z16, gs::Z16S};

struct Rectangle {
    u32 format, block, width64, x, y, width, height;

    u32 bytes() const { return (width * height * gs::pageLayout(format)->used + 7) / 8; }
};

inline void startTransfer(const Rectangle& to) {
    gs::startTransfer(gs::bitbltbuf(to.block, to.width64, to.format), gs::trxpos(to.x, to.y),
                      gs::trxreg(to.width, to.height));
}

// Sends the picture in pieces of `quadwords`, the last one filled up with zeros.
inline void upload(const Rectangle& to, const void* data, u32 quadwords = 32767, u64 name = 0) {
    HostVector<u8> padded((to.bytes() + 15) / 16 * 16);
    std::copy_n(static_cast<const u8*>(data), to.bytes(), padded.data());
    startTransfer(to);
    for (u32 at = 0; at < padded.size(); at += quadwords * 16)
        gs::transferData(padded.data() + at, std::min(quadwords * 16, u32(padded.size()) - at), name);
    gs::writeUploads();
}

inline std::vector<u8> randomBytes(size_t count, u32 seed) {
    std::mt19937 random(seed);
    std::vector<u8> bytes(count);
    for (u8& byte : bytes)
        byte = u8(random());
    return bytes;
}

}  // namespace platform::testing
