#include "render/packets/packet_room.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "platform/packets.h"

namespace corvanta {

void PacketRoom::Begin(void* buffer, int quadwords, Tag tag) {
    constexpr int longestPacket = 0x10000;  // as much as one tag can count
    start = static_cast<Quadword*>(buffer);
    size = u32(std::clamp(quadwords, 0, longestPacket));
    used = tag == Tag::Alone;
    if (size > 0)
        *start = {};
}

Quadword* PacketRoom::TakeChunk(u32 quadwords) {
    if (used + quadwords > size) {
        ReportDroppedChunk();
        return nullptr;
    }
    return start + std::exchange(used, used + quadwords);
}

void PacketRoom::ReportDroppedChunk() {
    if (!std::exchange(writer.hasReported, true))
        std::printf("%s: a chunk doesn't fit, some of a packet of %u quadwords is missing\n", writer.name,
                    size);
}

Quadword* PacketRoom::End() {
    if (size == 0)
        return start;
    used = std::max(used, 1u);
    start->word[0] = platform::dma::ret | (used - 1);
    return start + used;
}

}  // namespace corvanta
