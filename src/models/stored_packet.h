#pragma once

#include "core/streams/stored_values.h"
#include "render/packets/packet_buffer.h"

namespace corvanta {

// A packet of vertices that chains call, as a model's file holds it.
struct StoredPacket {
    static StoredPacket CopyOf(const void* begin, const void* end);
    // Packets are executed, so the file counts as damaged if the packet's tags don't lead to the end of a
    // subroutine, or if it has an unknown code or lacks some data.
    static StoredPacket Read(ValueReader& file, u32 bytes);

    PacketBuffer data;
    u32 size = 0;  // bytes
};

}  // namespace corvanta
