#include "render/packets/gs_register_packet.h"

#include <algorithm>
#include <vector>

#include "core/semaphore.h"
#include "platform/memory.h"
#include "render/packets/master_chain.h"

namespace corvanta {

namespace {

constinit const Semaphore building(Semaphore::Type::Mutex);
constinit std::vector<Quadword> pairs;  // of the packet being built

}  // namespace

void GsRegisterPacket::Begin() {
    building.Wait();
    buffer.reset();
    pairs.clear();
}

void GsRegisterPacket::Set(u32 reg, u64 value) {
    Quadword& pair = pairs.emplace_back();
    pair.half[0] = value;
    pair.half[1] = reg;
}

void GsRegisterPacket::End() {
    const u32 count = u32(pairs.size()), chunks = (count + maxChunkRegisters - 1) / maxChunkRegisters;
    if (count > 0)
        buffer = MakePacketBuffer(count + 3 * chunks);
    Quadword* chunk = buffer.get();
    for (u32 done = 0; done < count;) {
        const u32 registers = std::min(count - done, maxChunkRegisters);
        std::copy_n(pairs.data() + done, registers, chunk + 2);
        done += registers;
        FrameGsChunk(chunk, done < count ? dma::cnt : dma::ret, registers);
        chunk += registers + 3;
    }
    building.Signal();
}

void GsRegisterPacket::Emit() const {
    if (buffer)
        EmitDmaCall(buffer.get());
}

void GsRegisterPacket::EmitToStream(SpadStream& stream) const {
    if (buffer)
        *stream.Append(1) = dma::tag(dma::call, platform::memory::toDevice(buffer.get()));
}

}  // namespace corvanta
