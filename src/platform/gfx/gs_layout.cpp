#include "platform/gfx/gs_layout.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "platform/gfx/first_time.h"
#include "platform/graphics.h"

namespace platform::gs {
namespace {

// How pages are divided into blocks: A has 8 across and 4 down, B and C have 4 across and 8 down.
enum class Order { A, B, C };

struct Kind {
    u32 format;
    Order order;
    u8 bits;
    u8 flip = 0;  // depth pages hold their blocks in another order
    u8 firstBit = 0, used = bits;
};

constexpr Kind kinds[] = {{CT32, Order::A, 32},
                          {CT24, Order::A, 32, 0, 0, 24},
                          {CT16, Order::B, 16},
                          {CT16S, Order::C, 16},
                          {T8, Order::A, 8},
                          {T4, Order::B, 4},
                          {T8H, Order::A, 32, 0, 24, 8},
                          {T4HL, Order::A, 32, 0, 24, 4},
                          {T4HH, Order::A, 32, 0, 28, 4},
                          {Z32, Order::A, 32, 24},
                          {Z24, Order::A, 32, 24, 0, 24},
                          {Z16, Order::B, 16, 24},
                          {Z16S, Order::C, 16, 24}};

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

// The number of a word in a column of 8 x 2.
constexpr u32 wordInColumn(u32 x, u32 y) { return bit(x, 0, 0) | bit(y, 0, 1) | bit(x, 1, 2) | bit(x, 2, 3); }

constexpr u32 placeInBlock(u32 bits, u32 x, u32 y) {
    if (bits >= 16)
        return (16 * (y / 2) + wordInColumn(x % 8, y)) * 8 + x / 8 * 4;
    const u32 column = y / 4, row = y % 4, swap = (row / 2) ^ (column % 2);
    const u32 word = 16 * column + wordInColumn((x % 8) ^ (4 * swap), row);
    return word * 8 + (row / 2 + 2 * (x / 8)) * (bits / 4);
}

// Every bit of a place is a bit of x or y, or the XOR of several, so the places along the first row and the
// first column give all others.
constexpr PageLayout makeLayout(const Kind& kind) {
    PageLayout layout{kind.format, kind.bits, kind.firstBit, kind.used};
    layout.blockX = kind.bits == 32 ? 3 : kind.bits == 4 ? 5 : 4;
    layout.blockY = kind.bits >= 16 ? 3 : 4;
    const u32 across = kind.order == Order::A ? 8 : 4, down = 32 / across;
    layout.pageX = u8(layout.blockX + (across == 8 ? 3 : 2));
    layout.pageY = u8(layout.blockY + (down == 8 ? 3 : 2));
    for (u32 x = 0; x < 1u << layout.pageX; x++)
        layout.column[x] = u16(blockInPage(kind.order, x >> layout.blockX, 0) * blockPlaces |
                               placeInBlock(kind.bits, x % (1u << layout.blockX), 0));
    for (u32 y = 0; y < 1u << layout.pageY; y++)
        layout.row[y] = u16((blockInPage(kind.order, 0, y >> layout.blockY) ^ kind.flip) * blockPlaces |
                            placeInBlock(kind.bits, 0, y % (1u << layout.blockY)));
    for (u32 y = 0; y < down; y++) {
        for (u32 x = 0; x < across; x++) {
            const u32 block = blockInPage(kind.order, x, y) ^ kind.flip;
            layout.corner[block] = {u8(x << layout.blockX), u8(y << layout.blockY)};
            const u8 own = u8(block + 1);
            layout.blocks[y][x] =
                std::max({own, x ? layout.blocks[y][x - 1] : own, y ? layout.blocks[y - 1][x] : own});
        }
    }
    return layout;
}

constexpr auto layouts = [] {
    std::array<PageLayout, std::size(kinds)> all{};
    for (size_t i = 0; i < all.size(); i++)
        all[i] = makeLayout(kinds[i]);
    return all;
}();

constexpr auto layoutOfFormat = [] {
    std::array<i8, 64> index;
    index.fill(-1);
    for (size_t i = 0; i < std::size(kinds); i++)
        index[kinds[i].format] = i8(i);
    return index;
}();

}  // namespace

const PageLayout* pageLayout(u32 format) {
    const i32 index = layoutOfFormat[format % 64];
    if (index >= 0)
        return &layouts[size_t(index)];
    static FirstTime firstTime;
    if (firstTime(format))
        std::printf("GS: there is no pixel format 0x%02X\n", format);
    return nullptr;
}

u32 pixelPlace(u32 format, u32 block, u32 width64, u32 x, u32 y) {
    const PageLayout* layout = pageLayout(format);
    if (!layout)
        layout = &layouts[0];
    return Buffer(*layout, block, width64).place(x, y) + layout->firstBit / 4;
}

}  // namespace platform::gs

namespace platform::graphics {

u32 footprintBlocks(u32 format, u32 w, u32 h) {
    const gs::PageLayout* layout = gs::pageLayout(format);
    return layout && w && h ? gs::Buffer(*layout, 0, gs::bufferWidth64(format, w)).blocksTo(w - 1, h - 1) : 0;
}

}  // namespace platform::graphics
