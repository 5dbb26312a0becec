#include "platform/gfx/gs_memory.h"

#include <iterator>

namespace platform::gs {
namespace {

alignas(8192) constinit u8 bytes[memorySize] = {};
constinit u64 stamps[memorySize / 256] = {};
constinit u64 lastDrawing = 0;

// How pages are divided: A 8 blocks across and 4 down, B and C 4 across and 8 down.
enum class Order { A, B, C };

struct Layout {
    Order order;
    u8 bits;             // of the place that a pixel takes in a column
    u8 pageX, pageY;     // log2 of the page's size in pixels
    u8 blockX, blockY;   // log2 of the block's size in pixels
    u8 flip = 0;         // depth pages hold their blocks in another order
    u8 firstNibble = 0;  // of pixels that use a part of their word
};

constexpr Layout layout(u32 format) {
    switch (format) {
        case CT16:
            return {Order::B, 16, 6, 6, 4, 3};
        case CT16S:
            return {Order::C, 16, 6, 6, 4, 3};
        case T8:
            return {Order::A, 8, 7, 6, 4, 4};
        case T4:
            return {Order::B, 4, 7, 7, 5, 4};
        case T8H:
            return {Order::A, 32, 6, 5, 3, 3, 0, 6};
        case T4HL:
            return {Order::A, 32, 6, 5, 3, 3, 0, 6};
        case T4HH:
            return {Order::A, 32, 6, 5, 3, 3, 0, 7};
        case Z32:
        case Z24:
            return {Order::A, 32, 6, 5, 3, 3, 24};
        case Z16:
            return {Order::B, 16, 6, 6, 4, 3, 24};
        case Z16S:
            return {Order::C, 16, 6, 6, 4, 3, 24};
        default:
            return {Order::A, 32, 6, 5, 3, 3};
    }
}

constexpr u32 bit(u32 value, u32 index, u32 to) { return (value >> index & 1) << to; }

constexpr u32 blockInPage(Order order, u32 x, u32 y) {
    switch (order) {
        case Order::A:
            return bit(x, 0, 0) | bit(y, 0, 1) | bit(x, 1, 2) | bit(y, 1, 3) | bit(x, 2, 4);
        case Order::B:
            return bit(y, 0, 0) | bit(x, 0, 1) | bit(y, 1, 2) | bit(x, 1, 3) | bit(y, 2, 4);
        default:
            return bit(y, 0, 0) | bit(x, 0, 1) | bit(y, 2, 2) | bit(y, 1, 3) | bit(x, 1, 4);
    }
}

// Words of a column of 8 x 2.
constexpr u32 wordInColumn(u32 x, u32 y) { return bit(x, 0, 0) | bit(y, 0, 1) | bit(x, 1, 2) | bit(x, 2, 3); }

constexpr u32 nibbleInBlock(u32 bits, u32 x, u32 y) {
    if (bits == 32)
        return (16 * (y / 2) + wordInColumn(x, y)) * 8;
    if (bits == 16)
        return (16 * (y / 2) + wordInColumn(x % 8, y)) * 8 + x / 8 * 4;
    const u32 column = y / 4, row = y % 4, swap = (row / 2) ^ (column % 2);
    const u32 word = 16 * column + wordInColumn((x % 8) ^ (4 * swap), row);
    return word * 8 + (row / 2 + 2 * (x / 8)) * (bits / 4);
}

}  // namespace

u8* memory() { return bytes; }

u32 pixelPlace(u32 format, u32 block, u32 width64, u32 x, u32 y) {
    const Layout l = layout(format);
    // A buffer narrower than a page still takes one page for each row of pages.
    const u32 pagesAcross = width64 * 64 >> l.pageX ? width64 * 64 >> l.pageX : 1;
    const u32 page = (y >> l.pageY) * pagesAcross + (x >> l.pageX);
    const u32 column = (x & ((1u << l.pageX) - 1)) >> l.blockX, row = (y & ((1u << l.pageY) - 1)) >> l.blockY;
    const u32 place = (block + 32 * page + (blockInPage(l.order, column, row) ^ l.flip)) % (memorySize / 256);
    return place * 512 + l.firstNibble +
           nibbleInBlock(l.bits, x & ((1u << l.blockX) - 1), y & ((1u << l.blockY) - 1));
}

u64 stamp(u32 block) { return stamps[block % std::size(stamps)]; }

void stampDrawn(u32 firstBlock, u32 blocks) {
    for (u32 i = 0; i < blocks; i++)
        stamps[(firstBlock + i) % std::size(stamps)] = ++lastDrawing;
}

}  // namespace platform::gs
