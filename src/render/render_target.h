#pragma once

#include "render/packets/gs_register_packet.h"

namespace corvanta {

struct VramRegion;

// A colour buffer, with or without depth, that can be drawn into.
struct RenderTarget {
    RenderTarget() = default;
    explicit RenderTarget(const VramRegion* colourBuffer);  // without depth, for textures

    void Set(const VramRegion* colourBuffer, const VramRegion* depthBuffer);
    void Clear(u32 abgr);  // the alpha written is the blue byte

    // The registers that select the target's buffers.
    u64 Frame() const;
    u64 Zbuf() const;

    const VramRegion* colour = nullptr;
    const VramRegion* depth = nullptr;
    i32 width = 0, height = 0;
    i32 vShift = 0;               // always 0: no half pictures are drawn
    GsRegisterPacket context;     // draws into this target
    GsRegisterPacket depthClear;  // built when there is a depth buffer

private:
    template <class Writer>
    void fill(Writer& registers, u32 abgr) const;
};

}  // namespace corvanta
