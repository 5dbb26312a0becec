#pragma once

#include "platform/types.h"

namespace corvanta {

// A caller's buffer in which a writer builds a packet, chunk by chunk. Chains call the packet: its first
// quadword becomes a RET tag.
class PacketRoom {
public:
    // The class that writes the chunks. It reports a dropped chunk only once, since most writers build
    // packets in every frame.
    struct Writer {
        const char* name;
        bool hasReported = false;
    };
    enum class Tag {
        Alone,        // has the first quadword to itself
        InFirstChunk  // takes the first two words of the first chunk
    };

    explicit PacketRoom(Writer& owner) : writer(owner) {}

    void Begin(void* buffer, int quadwords, Tag tag);  // aligned to 16 bytes
    Quadword* TakeChunk(u32 quadwords);                // null: it doesn't fit, and is dropped
    void ReportDroppedChunk();
    Quadword* End();  // the end of the packet; a buffer of size 0 holds none

private:
    Writer& writer;
    Quadword* start = nullptr;
    u32 size = 0, used = 0;  // quadwords
};

}  // namespace corvanta
