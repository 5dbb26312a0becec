#pragma once

#include <atomic>
#include <bitset>

#include "platform/gfx/raster/painter.h"

namespace platform::raster {

// Primitives that wait to be drawn, all into one target. Each tile has a list of those that touch it, in
// their order.
class Batch {
public:
    bool isEmpty() const { return count == 0; }
    u32 size() const { return count; }
    bool accepts(const Target& next, bool usesDepth) const;  // an empty one takes any target
    bool covers(u32 firstBlock, u32 blocks) const;           // it draws or compares pixels there

    bool hasRoomForPaint() const { return paintCount < maxPaints; }
    u32 addPaint(const Target& next, const Paint& paint);  // returns its number

    bool hasRoom() const;  // for any primitive
    // The primitive's first `known` vertices are the last ones that were added before.
    void add(u32 paint, Primitive primitive, const gs::Vertex* added, u32 known, const Box& box);

    // False when none is left. Several threads may call this at once if the tiles are on different pages.
    bool drawNextTile();
    bool isDrawn() const { return drawnBins.load(std::memory_order_relaxed) == usedBinCount; }
    bool isWorthSharing() const;
    void putFullestTilesFirst();  // so that all threads end together
    void clear();                 // after all was drawn

private:
    static constexpr u32 maxVertices = 65536, maxPaints = 1024, maxChunks = 16384;
    static constexpr i32 tilesAcross = 2048 / tileWidth, tilesDown = 2048 / tileHeight;
    static constexpr u32 pages = gs::memorySize / 8192;

    // A primitive in a tile's list. Lists are made of chunks, whose last entry leads to the next one.
    struct Entry {
        u16 first;  // vertex; in a chunk's last entry the number of the next chunk
        u16 paint : 14;
        Primitive primitive : 2;
    };
    static constexpr u32 chunkSize = 32;
    static_assert(sizeof(Entry) == 4 && maxChunks <= 65536 && maxVertices <= 65536);

    enum Use : u8 { UsesColour = 1, UsesDepth = 2, WritesDepth = 4 };
    struct Bin {
        u32 end;    // the entry after its last one
        u16 first;  // chunk
        u8 uses;
        u8 chunks;  // up to 255
    };

    u32 count = 0, vertexCount = 0, paintCount = 0, chunkCount = 0, usedBinCount = 0;
    Target target;
    bool depthChosen = false;       // the target's depth buffer is in use
    i32 firstRow = 0, lastRow = 0;  // of tiles that are touched
    std::bitset<pages> colourPages, depthPages, writtenPages;

    alignas(64) std::atomic<u32> nextBin = 0;  // the next one to draw, in usedBins
    alignas(64) std::atomic<u32> drawnBins = 0;
    alignas(64) gs::Vertex vertices[maxVertices + 16] = {};
    alignas(64) Entry entries[maxChunks * chunkSize] = {};
    Bin bins[tilesAcross * tilesDown] = {};
    u16 usedBins[tilesAcross * tilesDown] = {};
    Paint paints[maxPaints] = {};
    Painter painters[maxPaints] = {};
    u8 paintUses[maxPaints] = {};

    u32 pageOf(u32 format, u32 firstPage, i32 column, i32 row) const;
    u16 newChunk();
    void extend(Bin& bin);
    void addUses(Bin& bin, u8 uses, i32 column, i32 row);
    void drawTile(const Bin& bin) const;
};

}  // namespace platform::raster
