#pragma once

#include <memory>
#include <new>

#include "platform/types.h"

namespace corvanta {

// Main memory for packets that devices read. The program stops when there is none left.
constexpr std::align_val_t packetAlignment{128};

struct DeletePacket {
    void operator()(Quadword* packet) const { ::operator delete(packet, packetAlignment); }
};
using PacketBuffer = std::unique_ptr<Quadword[], DeletePacket>;

inline PacketBuffer MakePacketBuffer(size_t quadwords) {
    return PacketBuffer(
        static_cast<Quadword*>(::operator new(quadwords * sizeof(Quadword), packetAlignment)));
}

}  // namespace corvanta
