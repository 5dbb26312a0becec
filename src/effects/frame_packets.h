#pragma once

#include <span>

#include "render/packets/packet_buffer.h"

namespace corvanta {

// Room for packets that are rebuilt for each view. It starts over with every displayed frame, and leaves
// the packets of the frame before alone.
class FramePackets {
public:
    explicit FramePackets(size_t quadwordsInFrame);

    std::span<Quadword> Room();                                      // what is left of it in this frame
    void Keep(const Quadword* end) { used = size_t(end - Half()); }  // up to `end` the room holds a packet

private:
    Quadword* Half() const { return buffer.get() + half * size; }

    const size_t size;  // quadwords of each half
    const PacketBuffer buffer;
    size_t half = 0, used = 0;
    u32 frame = 0;
};

}  // namespace corvanta
