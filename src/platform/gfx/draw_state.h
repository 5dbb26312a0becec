#pragma once

#include "platform/packets.h"

namespace platform::gs {

// The registers of one drawing context, as last written.
struct Context {
    u64 tex0, tex1, miptbp1, miptbp2, clamp, xyoffset, scissor, alpha, test, frame, zbuf;

    bool operator==(const Context&) const = default;
};

// All that a primitive is drawn with. The number changes whenever anything else does.
struct DrawState {
    u32 number = 0;
    u32 prim = 0;       // the flags of PRIM, without the type
    Context context{};  // the one that PRIM chooses
    u64 texa = 0, fogcol = 0, colclamp = 0;

    bool operator==(const DrawState&) const = default;
};

struct Vertex {
    u16 x, y;  // sixteenths of a pixel, XYOFFSET not yet subtracted
    u32 z;
    u8 r, g, b, a;
    u8 fog;
    f32 s, t, q;
    u16 u, v;  // sixteenths of a texel
};

}  // namespace platform::gs
