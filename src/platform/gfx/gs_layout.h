#pragma once

#include <cstring>

#include "platform/packets.h"

namespace platform::gs {

// Places in drawing memory are counted in half bytes.
constexpr u32 memoryPlaces = memorySize * 2;
constexpr u32 pagePlaces = 8192 * 2;
constexpr u32 blockPlaces = 256 * 2;
constexpr u32 columnPlaces = 64 * 2;
constexpr u32 memoryBlocks = memoryPlaces / blockPlaces;
constexpr u32 pageBlocks = pagePlaces / blockPlaces;

// How the pixels of a format lie in a page.
struct PageLayout {
    u32 format = CT32;
    u8 bits = 0;                // of memory from one pixel to the next
    u8 firstBit = 0, used = 0;  // the part of them that belongs to the pixel
    u8 pageX = 0, pageY = 0;    // log2 of the page's size in pixels
    u8 blockX = 0, blockY = 0;  // log2 of the block's size in pixels
    u16 column[128] = {};       // a pixel's place is column[x] XOR row[y]
    u16 row[128] = {};
    u8 blocks[8][8] = {};  // [y][x]: blocks up to the last one that y + 1 rows of x + 1 blocks take
    struct Corner {
        u8 x, y;
    } corner[32] = {};  // of each block, in pixels
};

const PageLayout* pageLayout(u32 format);  // null for an unknown format, which is reported on the console

struct Buffer {
    Buffer(const PageLayout& pages, u32 block, u32 width64)
        : layout(pages), base(block * blockPlaces), pagesAcross(width64 * 64 >> pages.pageX) {
        if (pagesAcross == 0)  // even a buffer narrower than a page takes one for each row of pages
            pagesAcross = 1;
    }

    // The place of the word, halfword, byte or half byte that holds the pixel.
    u32 place(u32 x, u32 y) const {
        const u32 page = (y >> layout.pageY) * pagesAcross + (x >> layout.pageX);
        const u32 inPage = layout.column[x % (1u << layout.pageX)] ^ layout.row[y % (1u << layout.pageY)];
        return (base + page * pagePlaces + inPage) % memoryPlaces;
    }
    u32 block(u32 x, u32 y) const { return place(x, y) / blockPlaces; }

    // Blocks from the base up to the last one that holds a pixel of a rectangle ending with (x, y).
    u32 blocksTo(u32 x, u32 y) const {
        const u32 page = (y >> layout.pageY) * pagesAcross + (x >> layout.pageX);
        const u32 column = x % (1u << layout.pageX) >> layout.blockX;
        const u32 row = y % (1u << layout.pageY) >> layout.blockY;
        return page * pageBlocks + layout.blocks[row][column];
    }

    const PageLayout& layout;
    u32 base;
    u32 pagesAcross;
};

// One row of a buffer, for loops over its pixels. No pixel crosses a word.
class PixelRow {
public:
    PixelRow(const Buffer& buffer, u8* memory, u32 y)
        : words(memory),
          column(buffer.layout.column),
          inPage(buffer.layout.row[y % (1u << buffer.layout.pageY)]),
          base(buffer.base + (y >> buffer.layout.pageY) * buffer.pagesAcross * pagePlaces),
          pageX(buffer.layout.pageX),
          firstBit(buffer.layout.firstBit),
          mask(0xFFFFFFFF >> (32 - buffer.layout.used)) {}

    u32 operator[](u32 x) const {
        const u32 at = place(x);
        return word(at) >> shift(at) & mask;
    }
    template <u32 used>  // the format's own
    void set(u32 x, u32 value) const {
        const u32 at = place(x);
        if constexpr (used >= 8) {
            std::memcpy(words + at / 2 + firstBit / 8, &value, used / 8);
            return;
        }
        const u32 own = mask << shift(at), changed = (word(at) & ~own) | (value << shift(at) & own);
        std::memcpy(words + at / 8 * 4, &changed, 4);
    }

    u32 place(u32 x) const {
        return (base + (x >> pageX) * pagePlaces + (column[x & ((1u << pageX) - 1)] ^ inPage)) % memoryPlaces;
    }

private:
    u8* words;
    const u16* column;
    u32 inPage, base, pageX, firstBit, mask;

    u32 shift(u32 at) const { return at % 8 * 4 + firstBit; }
    u32 word(u32 at) const {
        u32 value;
        std::memcpy(&value, words + at / 8 * 4, 4);
        return value;
    }
};

// Calls function(block) for each block that holds a pixel of the rectangle; right and bottom are inside. The
// order depends on the rectangle only.
template <class F>
void forBlocks(const Buffer& buffer, u32 left, u32 top, u32 right, u32 bottom, F&& function) {
    const u32 across = 1u << buffer.layout.blockX, down = 1u << buffer.layout.blockY;
    const u32 first = buffer.base / blockPlaces, count = buffer.blocksTo(right, bottom);
    const bool fillsAll = count == (right / across + 1) * (bottom / down + 1);
    if (left == 0 && top == 0 && fillsAll && first + count <= memoryBlocks) {
        for (u32 i = 0; i < count; i++)
            function(first + i);
        return;
    }
    for (u32 y = top & -down; y <= bottom; y += down) {
        const PixelRow row(buffer, nullptr, y);
        for (u32 x = left & -across; x <= right; x += across)
            function(row.place(x) / blockPlaces);
    }
}

}  // namespace platform::gs
