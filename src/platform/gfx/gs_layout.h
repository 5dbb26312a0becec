#pragma once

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
};

const PageLayout* pageLayout(u32 format);  // null: there is no such format

struct Buffer {
    Buffer(const PageLayout& pages, u32 block, u32 width64)
        : layout(pages), base(block * blockPlaces), pagesAcross(width64 * 64 >> pages.pageX) {
        if (pagesAcross == 0)  // even a buffer narrower than a page takes one for each row of pages
            pagesAcross = 1;
    }

    // Of the word, halfword or byte that holds the pixel.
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

}  // namespace platform::gs
