#pragma once

#include "platform/packets.h"

namespace corvanta {

class SpadStream;

// Register values built once and sent by a single tag as often as needed. Any thread may build, one at a
// time; the drawing thread emits.
class GsRegisterPacket {
public:
    GsRegisterPacket() = default;
    ~GsRegisterPacket();
    GsRegisterPacket(const GsRegisterPacket&) = delete;
    GsRegisterPacket& operator=(const GsRegisterPacket&) = delete;

    void Begin();  // frees what was built before; its chain must have been drawn
    void Set(u32 reg, u64 value);
    void End();  // without any register there is nothing to emit

    void Emit() const;
    void EmitToStream(SpadStream& stream) const;
    const Quadword* data() const { return buffer; }  // null when nothing is built

private:
    Quadword* buffer = nullptr;
};

}  // namespace corvanta
