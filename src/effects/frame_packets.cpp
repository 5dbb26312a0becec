#include "effects/frame_packets.h"

#include <utility>

#include "render/renderer.h"

namespace corvanta {

FramePackets::FramePackets(size_t quadwordsInFrame)
    : size(quadwordsInFrame), buffer(MakePacketBuffer(2 * size)) {}

std::span<Quadword> FramePackets::Room() {
    if (std::exchange(frame, Renderer::frameCounter) != Renderer::frameCounter) {
        half ^= 1;
        used = 0;
    }
    return {Half() + used, size - used};
}

}  // namespace corvanta
