#include "platform/gfx/chain_watch.h"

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

}  // namespace

void note(const Quadword* data, u32 quadwords) {
    if (quadwords > 0)
        pieces.push_back({data, quadwords, gs::longHash(data, quadwords)});
}

void check() {
    for (const Piece& piece : pieces)
        if (gs::longHash(piece.data, piece.quadwords) != piece.hash) {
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
