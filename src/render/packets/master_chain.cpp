#include "render/packets/master_chain.h"

#include <cassert>
#include <cstdio>

#include "platform/graphics.h"
#include "platform/memory.h"
#include "platform/system.h"

namespace corvanta {

using platform::memory::toDevice;

namespace {

constexpr u32 closingQuadwords = 2;

platform::memory::DeviceStatic<Quadword> head;

void emitCode(u32 code) { *MasterChain::Append(1) = dma::tag(dma::cnt, 0, code, vif::nop); }

void writeSyncMarker(Quadword* place) {
    place[0] = dma::tag(dma::cnt | 1, 0, vif::mark(vif::uploadMark), vif::nop);
    place[1] = {{vif::nop, vif::nop, vif::nop | vif::interrupt, vif::nop}};
}

void writeGsChunk(Quadword* chunk, std::initializer_list<GsValue> registers) {
    Quadword* pair = chunk + 2;
    for (const GsValue& each : registers)
        *pair++ = {.half = {each.value, each.number}};
    FrameGsChunk(chunk, dma::cnt, u32(registers.size()));
}

}  // namespace

Quadword* MasterChain::write;
constinit PacketBuffer MasterChain::buffer;
u32 MasterChain::half;
u32 MasterChain::quadwordsPerHalf;
Quadword* MasterChain::limit;

int MasterChain::Alloc(int bytesPerHalf) {
    Free();
    quadwordsPerHalf = u32(bytesPerHalf) / sizeof(Quadword);
    buffer = MakePacketBuffer(2 * quadwordsPerHalf);
    startHalf(0);
    return 1;
}

int MasterChain::Free() {
    buffer.reset();
    write = limit = nullptr;
    return 1;
}

void MasterChain::startHalf(u32 index) {
    half = index;
    write = &buffer[half * quadwordsPerHalf];
    limit = write + quadwordsPerHalf - closingQuadwords;
}

void MasterChain::Close() {
    assert(write && "a stream continues the chain");
    write[0] = dma::tag(dma::cnt, 0, vif::mark(vif::frameMark), vif::nop | vif::interrupt);
    write[1] = dma::tag(dma::end);
    *head = dma::tag(dma::next, toDevice(&buffer[half * quadwordsPerHalf]), vif::flush, vif::nop);
    startHalf(half ^ 1);
}

u32 MasterChain::HeadAddress() { return toDevice(&*head); }

void MasterChain::stopFull(const Quadword* end) {
    std::printf("Master DMA overrun! Crash *real* soon! (overran by %td)\n",
                (end - limit) * ptrdiff_t(sizeof(Quadword)));
    platform::system::exit(1);
}

SpadStream::SpadStream(u32 scratchOffset, u32 areaBytes)
    : offset(scratchOffset), halfBytes(areaBytes / 2), target(MasterChain::write) {
    assert(target && "one stream at a time");
    MasterChain::write = nullptr;
}

Quadword* SpadStream::Append(u32 quadwords) {
    const u32 bytes = quadwords * u32(sizeof(Quadword));
    if (used + bytes > halfBytes)
        flush();
    MasterChain::checkRoom(target, (used + bytes) / sizeof(Quadword));
    if (bytes > halfBytes) {  // written in place
        target += quadwords;
        return target - quadwords;
    }
    u8* const place = platform::memory::scratchpad() + offset + half * halfBytes + used;
    used += bytes;
    return reinterpret_cast<Quadword*>(place);
}

u32 SpadStream::NextAddress() const { return toDevice(target) + used; }

void SpadStream::flush() {
    const u32 quadwords = used / sizeof(Quadword);
    if (quadwords == 0)
        return;
    platform::graphics::copyFromScratchpad(toDevice(target), offset + half * halfBytes, quadwords);
    target += quadwords;
    used = 0;
    half ^= 1;
}

void SpadStream::End() {
    if (!target)
        return;
    flush();
    MasterChain::write = target;
    target = nullptr;
}

void FrameGsChunk(Quadword* chunk, u32 kind, u32 registers, u32 entry) {
    chunk[0] = dma::tag(kind | (registers + 2), 0, vif::stcycl(4, 4),
                        vif::unpackV4_32(registers + 1, vif::toBuffer));
    chunk[1].half[0] = gif::registersTag(registers);
    chunk[1].half[1] = gif::addressAndData;
    chunk[registers + 2] = {{vif::mscal(entry), vif::stcycl(4, 1), vif::nop, vif::nop}};
}

void GsChunkWriter::Set(u32 reg, u64 value) {
    if (count == maxChunkRegisters)
        Close();
    if (!start)
        start = MasterChain::Append(2);
    Quadword& pair = *MasterChain::Append(1);
    pair.half[0] = value;
    pair.half[1] = reg;
    count++;
}

void GsChunkWriter::Close() {
    if (!start)
        return;
    [[maybe_unused]] const Quadword* const trailer = MasterChain::Append(1);
    assert(trailer == start + count + 2 && "nobody else writes into an open chunk");
    FrameGsChunk(start, dma::cnt, count, entry);
    start = nullptr;
    count = 0;
}

void EmitGsRegisters(std::initializer_list<GsValue> registers) {
    writeGsChunk(MasterChain::Append(u32(registers.size()) + 3), registers);
}

void EmitGsRegistersToStream(SpadStream& stream, std::initializer_list<GsValue> registers) {
    writeGsChunk(stream.Append(u32(registers.size()) + 3), registers);
}

void EmitDmaCall(const void* packet) { *MasterChain::Append(1) = dma::tag(dma::call, toDevice(packet)); }

void EmitVifFlushE() { emitCode(vif::flushe); }
void EmitVifFlush() { emitCode(vif::flush); }
void EmitVifFlushA() { emitCode(vif::flusha); }

void EmitSyncMarker() { writeSyncMarker(MasterChain::Append(2)); }
void EmitSyncMarkerToStream(SpadStream& stream) { writeSyncMarker(stream.Append(2)); }

}  // namespace corvanta
