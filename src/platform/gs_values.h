#pragma once

#include "platform/packets.h"

// The values of drawing registers: where their fields are, and functions that build them.
namespace platform::gs {

constexpr u32 fixed4(i32 pixels) { return u32(pixels) * 16; }  // sixteenths, the unit of all coordinates

constexpr u64 xyz2(u32 x, u32 y, u32 z) { return (x & 0xFFFF) | u64(y & 0xFFFF) << 16 | u64(z) << 32; }
constexpr u64 uv(u32 u, u32 v) { return (u & 0x3FFF) | u64(v & 0x3FFF) << 16; }
constexpr u64 st(f32 s, f32 t) { return std::bit_cast<u32>(s) | u64(std::bit_cast<u32>(t)) << 32; }
constexpr u64 rgbaq(u32 abgr, f32 q = 1) { return abgr | u64(std::bit_cast<u32>(q)) << 32; }

struct Prim {
    static constexpr Field type{0, 3}, gouraud{3, 1}, textured{4, 1}, fogged{5, 1}, blended{6, 1},
        antialiased{7, 1}, byUv{8, 1}, context{9, 1};
    static constexpr Field flags{3, 6};  // gouraud to byUv
};
constexpr u32 line = 1, triangle = 3, triangleStrip = 4, triangleFan = 5, sprite = 6;  // types
// Added to a type.
constexpr u32 gouraud = Prim::gouraud.put(1), textured = Prim::textured.put(1),
              blended = Prim::blended.put(1), byUv = Prim::byUv.put(1), secondContext = Prim::context.put(1);
constexpr u64 prim(u32 type, bool isGouraud, bool isTextured, bool isFogged, bool isBlended,
                   bool isAntialiased, bool isByUv, u32 context) {
    return Prim::type.put(type) | Prim::gouraud.put(isGouraud) | Prim::textured.put(isTextured) |
           Prim::fogged.put(isFogged) | Prim::blended.put(isBlended) | Prim::antialiased.put(isAntialiased) |
           Prim::byUv.put(isByUv) | Prim::context.put(context);
}

struct XyOffset {
    static constexpr Field x{0, 16}, y{32, 16};
};
constexpr u64 xyoffset(u32 x, u32 y) { return XyOffset::x.put(x) | XyOffset::y.put(y); }
// The first coordinate of a picture of `size` pixels in the middle of the space that vertices can reach.
constexpr u32 firstPlace(i32 size) { return fixed4((4096 - size) / 2); }

// Bounds in pixels, both inclusive.
struct Scissor {
    static constexpr Field x0{0, 11}, x1{16, 11}, y0{32, 11}, y1{48, 11};
};
constexpr u64 scissor(i32 x0, i32 x1, i32 y0, i32 y1) {
    return Scissor::x0.put(u32(x0)) | Scissor::x1.put(u32(x1)) | Scissor::y0.put(u32(y0)) |
           Scissor::y1.put(u32(y1));
}

// Drawing buffers start at a page of 8192 bytes.
struct Frame {
    static constexpr Field page{0, 9}, width64{16, 6}, format{24, 6}, keep{32, 32};  // keep: bits that stay
};
constexpr u64 frame(u32 page, u32 width64, u32 format) {
    return Frame::page.put(page) | Frame::width64.put(width64) | Frame::format.put(format);
}
// Added to `frame`: colour, or alpha, is not written.
constexpr u64 keepColour = Frame::keep.put(0x00FFFFFF), keepAlpha = Frame::keep.put(0xFF000000);
struct Zbuf {
    static constexpr Field page{0, 9}, format{24, 6}, masked{32, 1};
};
constexpr u64 zbuf(u32 page, u32 format) { return Zbuf::page.put(page) | Zbuf::format.put(format); }
constexpr u64 zbufMasked = Zbuf::masked.put(1);  // added to `zbuf`: depth is not written

// Tests of alpha, of the stored alpha's highest bit, and of depth, which grows towards the eye.
struct Test {
    static constexpr Field ate{0, 1}, atst{1, 3}, aref{4, 8}, afail{12, 2}, date{14, 1}, datm{15, 1},
        zte{16, 1}, ztst{17, 2};
};
constexpr u64 depthAlways = 0x30000, depthGreaterOrEqual = 0x50000, depthGreater = 0x70000;
constexpr u64 depthOnly = 0x32001;       // always writes depth, never colour
constexpr u64 depthWhereSolid = 0x17EB;  // added: depth is written only where alpha is at least 126
constexpr u64 keepDepth = 0x1001, keepDepthAndAlpha = 0x3001;  // added: these are tested, but not written
constexpr u64 test(u32 ate, u32 atst, u32 aref, u32 afail, u32 date, u32 datm, u32 zte, u32 ztst) {
    return Test::ate.put(ate) | Test::atst.put(atst) | Test::aref.put(aref) | Test::afail.put(afail) |
           Test::date.put(date) | Test::datm.put(datm) | Test::zte.put(zte) | Test::ztst.put(ztst);
}

// Blending: (a - b) x c + d. For a, b and d, 0 is the source, 1 the target, 2 zero. For c, 0 is the source's
// alpha, 1 the target's, 2 `fix`; 128 is 1.
struct Alpha {
    static constexpr Field a{0, 2}, b{2, 2}, c{4, 2}, d{6, 2}, fix{32, 8};
};
constexpr u64 alpha(u32 a, u32 b, u32 c, u32 d, u32 fix = 0) {
    return Alpha::a.put(a) | Alpha::b.put(b) | Alpha::c.put(c) | Alpha::d.put(d) | Alpha::fix.put(fix);
}
constexpr u64 blendByAlpha = alpha(0, 1, 0, 1);

// Textures. Sizes are logarithms; function is 0 modulate, 1 decal, 2 and 3 highlight.
struct Tex0 {
    static constexpr Field block{0, 14}, width64{14, 6}, format{20, 6}, width{26, 4}, height{30, 4},
        hasAlpha{34, 1}, function{35, 2}, tableBlock{37, 14}, tableFormat{51, 4}, tablePlace{55, 6},
        tableLoad{61, 3};
    static constexpr Field picture{0, 34};  // all fields up to the height
};
constexpr u32 sizeLog2(u32 texels) { return texels > 1 ? u32(std::bit_width(texels - 1)) : 0; }
constexpr u64 tex0(u32 block, u32 width64, u32 format, u32 width, u32 height, u32 function) {
    return Tex0::block.put(block) | Tex0::width64.put(width64) | Tex0::format.put(format) |
           Tex0::width.put(width) | Tex0::height.put(height) | Tex0::hasAlpha.put(1) |
           Tex0::function.put(function);
}
// Added to `tex0`: the colour table, which is loaded when it differs from the last one.
constexpr u64 tex0Table(u32 block, u32 format) {
    return Tex0::tableBlock.put(block) | Tex0::tableFormat.put(format) | Tex0::tableLoad.put(4);
}

// The mipmap level is K, in sixteenths, plus what the distance adds unless the level is fixed.
struct Tex1 {
    static constexpr Field fixedLevel{0, 1}, maxLevel{2, 3}, magFilter{5, 1}, minFilter{6, 3},
        findsPlaces{9, 1},  // of the further levels, without MIPTBP
        steepness{19, 2}, k{32, 12};
};
constexpr u64 tex1(bool fixedLevel, u32 maxLevel, u32 magFilter, u32 minFilter, i32 k) {
    return Tex1::fixedLevel.put(fixedLevel) | Tex1::maxLevel.put(maxLevel) | Tex1::magFilter.put(magFilter) |
           Tex1::minFilter.put(minFilter) | Tex1::k.put(u32(k));
}
constexpr i32 levelBias(u64 tex1) { return i32(Tex1::k.of(tex1) << 20) >> 20; }

// The places of levels 1 to 3 and 4 to 6.
struct MipTbp {
    static constexpr Field block(u32 number) { return {20 * number, 14}; }
    static constexpr Field width64(u32 number) { return {20 * number + 14, 6}; }
};

// For each axis: 0 repeat, 1 clamp, 2 clamp to a region, 3 repeat in a region.
struct Clamp {
    static constexpr Field mode(u32 axis) { return {2 * axis, 2}; }
    static constexpr Field min(u32 axis) { return {20 * axis + 4, 10}; }
    static constexpr Field max(u32 axis) { return {20 * axis + 14, 10}; }
};
constexpr u64 clamp(bool clampU, bool clampV, u32 maxU, u32 maxV) {
    return Clamp::mode(0).put(clampU) | Clamp::mode(1).put(clampV) | Clamp::max(0).put(maxU) |
           Clamp::max(1).put(maxV);
}

// The alpha of pixels that store fewer than 8 bits of it.
struct TexA {
    static constexpr Field alpha0{0, 8}, blackIsClear{15, 1}, alpha1{32, 8};
};

// Transfers into drawing memory.
struct BitBltBuf {
    static constexpr Field block{32, 14}, width64{48, 6}, format{56, 6};
};
constexpr u64 bitbltbuf(u32 block, u32 width64, u32 format) {
    return BitBltBuf::block.put(block) | BitBltBuf::width64.put(width64) | BitBltBuf::format.put(format);
}
struct TrxPos {
    static constexpr Field x{32, 11}, y{48, 11};
};
constexpr u64 trxpos(u32 x, u32 y) { return TrxPos::x.put(x) | TrxPos::y.put(y); }
struct TrxReg {
    static constexpr Field width{0, 12}, height{32, 12};
};
constexpr u64 trxreg(u32 width, u32 height) { return TrxReg::width.put(width) | TrxReg::height.put(height); }

}  // namespace platform::gs
