#pragma once

#include "platform/packets.h"

// The values of drawing registers, put together from their fields.
namespace platform::gs {

constexpr u32 fixed4(i32 pixels) { return u32(pixels) * 16; }  // sixteenths, the unit of all coordinates

constexpr u64 xyz2(u32 x, u32 y, u32 z) { return (x & 0xFFFF) | u64(y & 0xFFFF) << 16 | u64(z) << 32; }
constexpr u64 uv(u32 u, u32 v) { return (u & 0x3FFF) | u64(v & 0x3FFF) << 16; }
constexpr u64 rgbaq(u32 abgr, f32 q = 1) { return abgr | u64(std::bit_cast<u32>(q)) << 32; }
constexpr u64 xyoffset(u32 x, u32 y) { return x | u64(y) << 32; }

// Pixels; both ends are inside.
constexpr u64 scissor(i32 x0, i32 x1, i32 y0, i32 y1) {
    return u64(x0 & 0x7FF) | u64(x1 & 0x7FF) << 16 | u64(y0 & 0x7FF) << 32 | u64(y1 & 0x7FF) << 48;
}

// Buffers for drawing begin with a page of 8192 bytes.
constexpr u64 frame(u32 page, u32 width64, u32 format) {
    return page | u64(width64) << 16 | u64(format) << 24;
}
constexpr u64 zbuf(u32 page, u32 format) { return page | u64(format) << 24; }
constexpr u64 zbufMasked = 0x100000000;  // added: depth is not written

// TEST. Depth grows towards the eye.
constexpr u64 depthAlways = 0x30000, depthGreaterOrEqual = 0x50000, depthGreater = 0x70000;
constexpr u64 depthOnly = 0x32001;  // writes depth always and colour never
constexpr u64 test(u32 ate, u32 atst, u32 aref, u32 afail, u32 date, u32 datm, u32 zte, u32 ztst) {
    return ate | atst << 1 | (aref & 0xFF) << 4 | afail << 12 | date << 14 | datm << 15 | zte << 16 |
           ztst << 17;
}

// ALPHA: (a - b) x c + d. Of a, b and d, 0 is the source, 1 the target, 2 zero; of c, 0 is the source's
// alpha, 1 the target's, 2 fix, where 128 is 1.
constexpr u64 alpha(u32 a, u32 b, u32 c, u32 d, u32 fix = 0) {
    return a | b << 2 | c << 4 | d << 6 | u64(fix & 0xFF) << 32;
}

// Textures. Sizes are logarithms; function is 0 modulate, 1 decal, 2 and 3 highlight.
constexpr u64 tex0(u32 block, u32 width64, u32 format, u32 width, u32 height, u32 function) {
    return block | u64(width64) << 14 | u64(format) << 20 | u64(width) << 26 | u64(height) << 30 |
           u64(1) << 34 | u64(function) << 35;
}
// Added: the colour table, loaded when it is another one than before.
constexpr u64 tex0Table(u32 block, u32 format) {
    return u64(block & 0x3FFF) << 37 | u64(format) << 51 | u64(4) << 61;
}
// K is in sixteenths; the level is K itself or found by the distance.
constexpr u64 tex1(bool fixedLevel, u32 maxLevel, u32 magFilter, u32 minFilter, i32 k) {
    return u32(fixedLevel) | maxLevel << 2 | magFilter << 5 | minFilter << 6 | u64(k & 0xFFF) << 32;
}
constexpr u64 clamp(bool clampU, bool clampV, u32 maxU, u32 maxV) {
    return u32(clampU) | u32(clampV) << 2 | u64(maxU) << 14 | u64(maxV) << 34;
}

// Transfers into drawing memory.
constexpr u64 bitbltbuf(u32 block, u32 width64, u32 format) {
    return u64(block) << 32 | u64(width64) << 48 | u64(format) << 56;
}
constexpr u64 trxpos(u32 x, u32 y) { return u64(x) << 32 | u64(y) << 48; }
constexpr u64 trxreg(u32 width, u32 height) { return width | u64(height) << 32; }

constexpr u64 prim(u32 type, bool gouraud, bool textured, bool fogged, bool blended, bool antialiased,
                   bool byUv, u32 context) {
    return type | u32(gouraud) << 3 | u32(textured) << 4 | u32(fogged) << 5 | u32(blended) << 6 |
           u32(antialiased) << 7 | u32(byUv) << 8 | context << 9;
}
constexpr u64 line = 1, sprite = 6;  // types of PRIM

}  // namespace platform::gs
