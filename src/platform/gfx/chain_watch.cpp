#include "platform/gfx/chain_watch.h"

#include <algorithm>
#include <cstdio>

#include "platform/gfx/contents_hash.h"
#include "platform/graphics.h"
#include "platform/host_heap.h"
#include "platform/memory.h"
#include "platform/testing.h"

namespace platform::chain_watch {
namespace {

struct Piece {
    const Quadword* data;
    u32 quadwords;
    u64 hash;
};
constinit HostVector<Piece> pieces;
constinit u32 changes = 0;

u64 hashOf(const Quadword* data, u32 quadwords) {
    constexpr u32 longest = 64;
    u64 hash = 0;
    for (u32 i = 0; i < quadwords; i += longest)
        hash = gs::mix(hash, gs::contentsHash(data + i, 16 * std::min(longest, quadwords - i)));
    return hash;
}

}  // namespace

void note(const Quadword* data, u32 quadwords) {
    if (quadwords > 0)
        pieces.push_back({data, quadwords, hashOf(data, quadwords)});
}

void check() {
    for (const Piece& piece : pieces)
        if (hashOf(piece.data, piece.quadwords) != piece.hash) {
            changes++;
            std::printf("DMA: %u quadwords at 0x%07X changed before they were drawn\n", piece.quadwords,
                        memory::toDevice(piece.data));
        }
    pieces.clear();
}

}  // namespace platform::chain_watch

platform::u32 platform::testing::chainChanges() {
    graphics::finishDrawing();
    chain_watch::isOn = true;
    return chain_watch::changes;
}
