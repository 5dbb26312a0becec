#pragma once

#include "platform/host_heap.h"
#include "platform/movie.h"

namespace platform::movie {

// What follows the bytes 0, 0, 1 in a program stream.
enum StartCode : u8 { programEnd = 0xB9, packHeader = 0xBA, soundPacket = 0xBD, videoPacket = 0xE0 };

// Finds the packets in a program stream that arrives in pieces.
class Demultiplexer {
public:
    Demultiplexer();

    u32 take(const u8* data, u32 bytes, const StreamDecoder::DataCallback& onVideo,
             const StreamDecoder::DataCallback& onAudio);
    bool isLost() const;  // it has looked for a start code for too long

private:
    bool beginsWithStartCode() const;
    size_t unitBytes() const;  // as far as its beginning tells
    bool deliver(const StreamDecoder::DataCallback& to) const;

    HostVector<u8> unit;  // the header or packet that is being gathered
    u32 skipped = 0;      // bytes since the last start code
};

}  // namespace platform::movie
