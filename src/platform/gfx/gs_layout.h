#pragma once

#include <cstring>

#include "platform/packets.h"

namespace platform::gs {

// Places in drawing memory are counted in half bytes.
constexpr u32 memoryPlaces = memorySize * 2;
constexpr u32 pagePlaces = 8192 * 2;
constexpr u32 blockPlaces = 256 * 2;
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

    u32 mask() const { return 0xFFFFFFFF >> (32 - used); }
};

const PageLayout* pageLayout(u32 format);  // null: there is no such format, as the console was told

struct Buffer {
    Buffer(const PageLayout& pages, u32 block, u32 width64)
        : layout(pages), base(block * blockPlaces), pagesAcross(width64 * 64 >> pages.pageX) {
        if (pagesAcross == 0)  // even a buffer narrower than a page takes one for each row of pages
            pagesAcross = 1;
    }

    // Of the word, halfword, byte or half byte that holds the pixel.
    u32 place(u32 x, u32 y) const {
        const u32 page = (y >> layout.pageY) * pagesAcross + (x >> layout.pageX);
        const u32 inPage = layout.column[x % (1u << layout.pageX)] ^ layout.row[y % (1u << layout.pageY)];
        return (base + page * pagePlaces + inPage) % memoryPlaces;
    }
    u32 block(u32 x, u32 y) const { return place(x, y) / blockPlaces; }

    // Blocks from the base up to the last one that holds a pixel of a rectangle ending with (x, y).
    u32 blocksTo(u32 x, u32 y) const {
        const u32 page = (y >> layout.pageY) * pagesAcross + (x >> layout.pageX);
        const u32 column = x % (1u << layout.pageX) >> layout.blockX,
                  row = y % (1u << layout.pageY) >> layout.blockY;
        return page * pageBlocks + layout.blocks[row][column];
    }

    const PageLayout& layout;
    u32 base;
    u32 pagesAcross;
};

// No pixel crosses a word.
inline u32 pixelAt(const PageLayout& layout, const u8* memory, u32 place) {
    u32 word;
    std::memcpy(&word, memory + place / 8 * 4, 4);
    return word >> (place % 8 * 4 + layout.firstBit) & layout.mask();
}

inline void setPixel(const PageLayout& layout, u8* memory, u32 place, u32 value) {
    const u32 shift = place % 8 * 4 + layout.firstBit, mask = layout.mask() << shift;
    u32 word;
    std::memcpy(&word, memory + place / 8 * 4, 4);
    word = (word & ~mask) | (value << shift & mask);
    std::memcpy(memory + place / 8 * 4, &word, 4);
}

// Calls function(block) for each block that holds a pixel of the rectangle; right and bottom are inside.
template <class F>
void forBlocks(const Buffer& buffer, u32 left, u32 top, u32 right, u32 bottom, F&& function) {
    const PageLayout& layout = buffer.layout;
    for (u32 y = top >> layout.blockY; y <= bottom >> layout.blockY; y++)
        for (u32 x = left >> layout.blockX; x <= right >> layout.blockX; x++)
            function(buffer.block(x << layout.blockX, y << layout.blockY));
}

}  // namespace platform::gs
