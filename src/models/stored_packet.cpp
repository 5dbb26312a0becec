#include "models/stored_packet.h"

#include <cstring>

#include "platform/graphics.h"
#include "platform/packets.h"

namespace corvanta {

namespace {

// The upper half of each tag belongs to its data.
bool isSubroutine(const Quadword* data, u32 quadwords) {
    u32 missing = 0;
    for (u32 at = 0; at < quadwords;) {
        const u32 tag = data[at].word[0], kind = tag & 0x70000000, count = tag & 0xFFFF;
        if (count >= quadwords - at ||
            !platform::graphics::passVifCodes(data[at].word + 2, 2 + 4 * count, missing))
            return false;
        at += 1 + count;
        if (kind != platform::dma::cnt)
            return kind == platform::dma::ret && missing == 0;
    }
    return false;
}

StoredPacket roomForPacket(u32 bytes) {
    return {MakePacketBuffer((bytes + sizeof(Quadword) - 1) / sizeof(Quadword)), bytes};
}

}  // namespace

StoredPacket StoredPacket::CopyOf(const void* begin, const void* end) {
    StoredPacket packet = roomForPacket(u32(static_cast<const char*>(end) - static_cast<const char*>(begin)));
    std::memcpy(packet.data.get(), begin, packet.size);
    return packet;
}

StoredPacket StoredPacket::Read(ValueReader& file, u32 bytes) {
    StoredPacket packet = roomForPacket(bytes);
    file.read(packet.data.get(), bytes);
    file.damaged = file.damaged || !isSubroutine(packet.data.get(), bytes / sizeof(Quadword));
    return packet;
}

}  // namespace corvanta
