#pragma once

#include "platform/packets.h"
#include "render/packets/packet_buffer.h"

namespace corvanta {

class SpadStream;

// Register values built once and sent by a single tag as often as needed. Any thread may build, one at a
// time; the drawing thread emits.
class GsRegisterPacket {
public:
    void Begin();  // frees what was built before; its chain must have been drawn
    void Set(u32 reg, u64 value);
    void End();  // without any register there is nothing to emit

    void Emit() const;
    void EmitToStream(SpadStream& stream) const;

private:
    PacketBuffer buffer;
};

}  // namespace corvanta
