#pragma once

#include <initializer_list>

#include "platform/packets.h"
#include "render/packets/packet_buffer.h"

namespace corvanta {

namespace dma = platform::dma;
namespace gif = platform::gif;
namespace gs = platform::gs;
namespace vif = platform::vif;

// The chain of packets that draws a frame. While the game writes one half, the other is executed. It is in
// main memory, and only one thread may write at a time.
class MasterChain {
public:
    static int Alloc(int bytesPerHalf);
    static int Free();
    static void Close();  // ends the half with the frame's mark and goes on in the other one

    // Makes sure that `quadwords` fit at the write position, or stops the program. Every writer calls it
    // first.
    static Quadword* Reserve(u32 quadwords) {
        checkRoom(write, quadwords);
        return write;
    }
    // Reserves quadwords, and moves the write position past them.
    static Quadword* Append(u32 quadwords) {
        Quadword* const place = Reserve(quadwords);
        write = place + quadwords;
        return place;
    }

    static Quadword* write;    // next free quadword; null while a SpadStream continues the chain
    static u32 HeadAddress();  // device address of the tag that starts the closed half

private:
    friend class SpadStream;
    static void checkRoom(const Quadword* place, u32 quadwords) {
        if (limit - place < ptrdiff_t(quadwords))
            stopFull(place + quadwords);
    }
    [[noreturn]] static void stopFull(const Quadword* end);
    static void startHalf(u32 index);

    static PacketBuffer buffer;  // both halves
    static u32 half;             // being written
    static u32 quadwordsPerHalf;
    static Quadword* limit;  // where the closing tags of the half must begin at the latest
};

// Builds chain data in the scratchpad and appends it to the master chain.
class SpadStream {
public:
    SpadStream(u32 scratchOffset, u32 areaBytes);
    ~SpadStream() { End(); }
    SpadStream(const SpadStream&) = delete;
    SpadStream& operator=(const SpadStream&) = delete;

    Quadword* Append(u32 quadwords);  // a block never straddles the stream's two halves
    u32 NextAddress() const;          // where the next block will be in main memory
    void End();                       // hands the write position back to the master chain

private:
    void flush();

    const u32 offset;  // of the area in the scratchpad
    const u32 halfBytes;
    u32 half = 0;
    u32 used = 0;      // bytes in the current half
    Quadword* target;  // in the master chain; null once ended
};

constexpr u32 VuChunkQwords() { return 220; }
constexpr u32 maxChunkRegisters = VuChunkQwords() - 2;

// Makes a chunk for the vector unit out of `registers` pairs of value and register, stored from chunk + 2. It
// takes registers + 3 quadwords; `kind` is that of its tag, dma::cnt or dma::ret.
void FrameGsChunk(Quadword* chunk, u32 kind, u32 registers, u32 entry = 2);

// Collects register values and sends them through the vector unit, in chunks that fit its buffer.
class GsChunkWriter {
public:
    explicit GsChunkWriter(bool fitLevelOfDetail = false) : entry(fitLevelOfDetail ? 4 : 2) {}
    ~GsChunkWriter() { Close(); }
    GsChunkWriter(const GsChunkWriter&) = delete;
    GsChunkWriter& operator=(const GsChunkWriter&) = delete;

    void Set(u32 reg, u64 value);
    void Close();

private:
    const u32 entry;            // of the vector unit's program that sends the chunk
    Quadword* start = nullptr;  // the chunk's tag; null while none is open
    u32 count = 0;              // registers in it
};

// A few registers as one chunk.
struct GsValue {
    u32 number;
    u64 value;
};
void EmitGsRegisters(std::initializer_list<GsValue> registers);
void EmitGsRegistersToStream(SpadStream& stream, std::initializer_list<GsValue> registers);

void EmitDmaCall(const void* packet);  // a prebuilt packet that ends with a RET tag
void EmitVifFlushE();
void EmitVifFlush();
void EmitVifFlushA();
void EmitSyncMarker();  // the next segment of texture uploads runs here
void EmitSyncMarkerToStream(SpadStream& stream);

}  // namespace corvanta
