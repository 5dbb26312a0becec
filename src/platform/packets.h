#pragma once

#include "platform/types.h"

// The numbers in packets: DMA tags, VIF codes, GIF tags and drawing registers. The code that writes packets
// and the layer that executes them share this table.

namespace platform {

// Some bits of a register or a tag.
struct Field {
    u32 first, bits;

    constexpr u64 mask() const { return ((u64(1) << bits) - 1) << first; }
    constexpr u32 of(u64 value) const { return u32((value & mask()) >> first); }
    constexpr u64 put(u32 value) const { return u64(value) << first & mask(); }
    constexpr void set(u64& value, u32 to) const { value = (value & ~mask()) | put(to); }
};

}  // namespace platform

namespace platform::dma {

// First word of a source-chain tag, without the count of quadwords in bits 0 to 15.
constexpr u32 cnt = 0x10000000;   // data after the tag, next tag after the data
constexpr u32 next = 0x20000000;  // data after the tag, next tag at the address
constexpr u32 ref = 0x30000000;   // data at the address, next tag after this one
constexpr u32 call = 0x50000000;  // next tag at the address, which returns here
constexpr u32 ret = 0x60000000;   // data after the tag, then back to the caller
constexpr u32 end = 0x70000000;   // data after the tag, then the end

constexpr Quadword tag(u32 idAndCount, u32 address = 0, u32 code0 = 0, u32 code1 = 0) {
    return {{idAndCount, address, code0, code1}};
}

}  // namespace platform::dma

namespace platform::vif {

constexpr u32 nop = 0;
constexpr u32 interrupt = 0x80000000;  // added to a code: the mark is reported
constexpr u32 flushe = 0x10000000;
constexpr u32 flush = 0x11000000;
constexpr u32 flusha = 0x13000000;
constexpr u32 mscnt = 0x17000000;
constexpr u32 stmask = 0x20000000;  // one word follows
constexpr u32 strow = 0x30000000;   // four words follow
constexpr u32 stcol = 0x31000000;   // four words follow

constexpr u32 stcycl(u32 cycle, u32 write) { return 0x01000000 | write << 8 | cycle; }
constexpr u32 offset(u32 quadwords) { return 0x02000000 | quadwords; }
constexpr u32 base(u32 quadwords) { return 0x03000000 | quadwords; }
constexpr u32 mark(u32 value) { return 0x07000000 | value; }
constexpr u32 mscal(u32 entry) { return 0x14000000 | entry; }
constexpr u32 mpg(u32 instructions, u32 address) { return 0x4A000000 | (instructions & 255) << 16 | address; }
constexpr u32 direct(u32 quadwords) { return 0x50000000 | quadwords; }

// UNPACK of up to 256 vectors to an address in VU1 memory.
constexpr u32 toBuffer = 0x8000;       // added to the address: relative to the input buffer
constexpr u32 unsignedBytes = 0x4000;  // added to the address: V4-8 widens with zeros
constexpr u32 unpackV4_32(u32 count, u32 address) { return 0x6C000000 | (count & 255) << 16 | address; }
constexpr u32 unpackV4_8(u32 count, u32 address) { return 0x6E000000 | (count & 255) << 16 | address; }
// The mask word chooses the source of each element, even of those that the data lacks.
constexpr u32 unpackV2_32(u32 count, u32 address) { return 0x74000000 | (count & 255) << 16 | address; }
constexpr u32 unpackV3_32(u32 count, u32 address) { return 0x78000000 | (count & 255) << 16 | address; }

constexpr u32 frameMark = 0x1000;   // the end of a frame's chain
constexpr u32 uploadMark = 0x9000;  // the next segment of texture uploads is due

}  // namespace platform::vif

namespace platform::gif {

// First half of a tag.
struct Tag {
    static constexpr Field loops{0, 15}, last{15, 1}, hasPrim{46, 1}, prim{47, 11}, format{58, 2},
        registers{60, 4};
};

constexpr u64 addressAndData = 14;  // register list of a tag whose data are (value, register) pairs

// First half of a tag whose data are (value, register) pairs.
constexpr u64 registersTag(u32 count, bool lastOfPacket = true) {
    return 0x1000000000000000 | (lastOfPacket ? 0x8000 : 0) | count;
}

// The registers of a vertex, four bits each.
struct RegisterList {
    u64 list;
    u32 count;
};
constexpr RegisterList vertexRegisters{0x412, 3};           // ST, RGBAQ, XYZF2
constexpr RegisterList billboardRegisters{0x434343431, 9};  // RGBAQ, four times UV and XYZF2

// A tag that starts a primitive and ends its packet; its data goes through the register list `loops` times.
constexpr Quadword packedTag(u32 prim, RegisterList registers, u32 loops) {
    return {.half = {Tag::loops.put(loops) | Tag::last.put(1) | Tag::hasPrim.put(1) | Tag::prim.put(prim) |
                         Tag::registers.put(registers.count),
                     registers.list}};
}

// First half of a tag that ends its packet with pixels for a transfer. The other half is 0 or their name: see
// graphics::pictureName.
constexpr u32 maxImageQuadwords = 0x7FFF;
constexpr u64 imageTag(u32 quadwords) { return 0x0800000000008000 | quadwords; }

}  // namespace platform::gif

namespace platform::gs {

enum Register : u32 {
    PRIM = 0x00,
    RGBAQ = 0x01,
    ST = 0x02,
    UV = 0x03,
    XYZF2 = 0x04,
    XYZ2 = 0x05,
    TEX0_1 = 0x06,
    TEX0_2 = 0x07,
    CLAMP_1 = 0x08,
    CLAMP_2 = 0x09,
    XYZF3 = 0x0C,  // the vertex completes no primitive
    XYZ3 = 0x0D,   // the vertex completes no primitive
    TEX1_1 = 0x14,
    TEX1_2 = 0x15,
    XYOFFSET_1 = 0x18,
    XYOFFSET_2 = 0x19,
    PRMODECONT = 0x1A,
    MIPTBP1_1 = 0x34,
    MIPTBP1_2 = 0x35,
    MIPTBP2_1 = 0x36,
    MIPTBP2_2 = 0x37,
    TEXA = 0x3B,
    FOGCOL = 0x3D,
    TEXFLUSH = 0x3F,
    SCISSOR_1 = 0x40,
    SCISSOR_2 = 0x41,
    ALPHA_1 = 0x42,
    ALPHA_2 = 0x43,
    DTHE = 0x45,
    COLCLAMP = 0x46,
    TEST_1 = 0x47,
    TEST_2 = 0x48,
    PABE = 0x49,
    FBA_1 = 0x4A,
    FBA_2 = 0x4B,
    FRAME_1 = 0x4C,
    FRAME_2 = 0x4D,
    ZBUF_1 = 0x4E,
    ZBUF_2 = 0x4F,
    BITBLTBUF = 0x50,
    TRXPOS = 0x51,
    TRXREG = 0x52,
    TRXDIR = 0x53,
    noRegister = 0x7F
};

// Pixel storage formats.
enum Format : u32 {
    CT32 = 0x00,
    CT24 = 0x01,
    CT16 = 0x02,
    CT16S = 0x0A,
    T8 = 0x13,
    T4 = 0x14,
    T8H = 0x1B,
    T4HL = 0x24,
    T4HH = 0x2C,
    Z32 = 0x30,
    Z24 = 0x31,
    Z16 = 0x32,
    Z16S = 0x3A
};

constexpr u32 memorySize = 0x400000;  // 16,384 blocks of 256 bytes
constexpr u32 blockBytes = 256, pageBytes = 8192;

// The width of a buffer for a picture, in units of 64 pixels. Pages of 4 and 8 bits are two units wide.
constexpr u32 bufferWidth64(u32 format, u32 width) {
    if (width <= 64)
        return 1;
    return format == T4 || format == T8 ? (width + 127) / 128 * 2 : (width + 63) / 64;
}

// Where a pixel lies in drawing memory, in half bytes; block is the buffer's base, width64 its width in
// units of 64 pixels.
u32 pixelPlace(u32 format, u32 block, u32 width64, u32 x, u32 y);

}  // namespace platform::gs
