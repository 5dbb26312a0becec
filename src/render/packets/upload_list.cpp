#include "render/packets/upload_list.h"

#include <cstdio>

#include "platform/graphics.h"
#include "platform/memory.h"
#include "platform/packets.h"
#include "platform/system.h"

namespace corvanta {

using platform::memory::toDevice;

void UploadList::Alloc(u32 quadwords) {
    quadwordsPerHalf = quadwords;
    buffer = MakePacketBuffer(2 * quadwords);
    startHalf(0);
}

void UploadList::startHalf(u32 index) {
    half = index;
    write = segment = &buffer[half * quadwordsPerHalf];
}

Quadword* UploadList::Append(u32 quadwords) {
    const Quadword* const end = &buffer[half * quadwordsPerHalf] + quadwordsPerHalf;
    if (end - write <= ptrdiff_t(quadwords)) {  // one quadword is kept for the tag that ends the segment
        std::printf("Texture DMA overrun! A frame's uploads take more than %u quadwords\n", quadwordsPerHalf);
        platform::system::exit(1);
    }
    Quadword* const place = write;
    write += quadwords;
    return place;
}

void UploadList::EndSegment() {
    *Append(0) = platform::dma::tag(platform::dma::end);
    segment = ++write;
}

void UploadList::Kick() {
    if (write != segment)
        EndSegment();
    uploadNext = toDevice(&buffer[half * quadwordsPerHalf]);
    uploadEnd = toDevice(write);
    startHalf(half ^ 1);
}

void UploadList::RunNext() {
    if (uploadNext >= uploadEnd)
        return;
    const u32 next = platform::graphics::runGifChain(uploadNext);
    uploadNext = next ? next : uploadEnd;  // the segments after a broken one are skipped
}

}  // namespace corvanta
