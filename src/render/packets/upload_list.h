#pragma once

#include "render/packets/packet_buffer.h"

namespace corvanta {

// Packets that upload textures, in segments that run at their marks in the master chain.
class UploadList {
public:
    void Alloc(u32 quadwords);        // of each half
    Quadword* Append(u32 quadwords);  // stops the program when the half is full
    void EndSegment();
    void Kick();     // closes the half, remembers its segments for RunNext and goes on in the other half
    void RunNext();  // uploads the next segment; nothing when none is left

private:
    void startHalf(u32 index);

    PacketBuffer buffer;  // both halves
    u32 quadwordsPerHalf = 0;
    u32 half = 0;  // being written
    Quadword* write = nullptr;
    Quadword* segment = nullptr;        // start of the segment being written
    u32 uploadNext = 0, uploadEnd = 0;  // device addresses
};

}  // namespace corvanta
