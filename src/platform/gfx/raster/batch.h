#pragma once

#include <atomic>
#include <bitset>

#include "platform/gfx/raster/painter.h"

namespace platform::raster {

// Primitives that wait to be drawn, all into one target. Each tile knows those that touch it, in their order.
class Batch {
public:
    bool isEmpty() const { return count == 0; }
    u32 size() const { return count; }
    bool accepts(const Target& next, bool usesDepth) const;  // an empty one takes any target
    bool covers(u32 firstBlock, u32 blocks) const;           // it draws or compares pixels there

    // Both fail when there is no room left.
    i32 addPaint(const Target& next, const Paint& paint);  // its number, or -1
    bool add(i32 paint, Primitive primitive, const gs::Vertex* vertices, const Box& box);

    // Takes tiles until none is left; threads may do so side by side when the tiles lie apart.
    void drawTiles();
    bool isTaken() const { return nextBin.load() >= usedBinCount; }
    bool isWorthSharing() const;
    void clear();  // after all was drawn

private:
    static constexpr u32 maxPrimitives = 32768, maxVertices = 65536, maxPaints = 1024, maxChunks = 16384;
    static constexpr i32 tilesAcross = 2048 / tileWidth, tilesDown = 2048 / tileHeight;
    static constexpr u32 pages = gs::memorySize / 8192;

    struct Waiting {
        u16 vertices[3];
        u16 paint;
        Primitive primitive;
    };
    // Numbers of primitives that touch one tile.
    struct Chunk {
        u16 primitives[30];
        u16 count;
        u16 next;
    };
    static_assert(sizeof(Chunk) == 64 && maxChunks <= 65536 && maxPrimitives <= 65536 &&
                  maxVertices <= 65536);
    struct Bin {
        u16 first, last;  // chunks
        bool used, usesDepth, writesDepth;
    };

    u32 count = 0, vertexCount = 0, paintCount = 0, chunkCount = 0, usedBinCount = 0;
    Target target;
    bool depthChosen = false;       // the target's depth buffer is in use
    i32 firstRow = 0, lastRow = 0;  // of tiles that are touched
    std::bitset<pages> colourPages, depthPages, writtenPages;

    alignas(64) std::atomic<u32> nextBin = 0;  // of those in use, when tiles are taken
    alignas(64) gs::Vertex vertices[maxVertices + 16] = {};
    Waiting waiting[maxPrimitives + 50] = {};
    alignas(64) Chunk chunks[maxChunks] = {};
    Bin bins[tilesAcross * tilesDown] = {};
    u16 usedBins[tilesAcross * tilesDown] = {};
    Paint paints[maxPaints] = {};
    Painter painters[maxPaints] = {};

    u32 pageOf(u32 format, u32 firstPage, i32 column, i32 row) const;
    u16 newChunk();
    void startBin(Bin& bin, i32 column, i32 row);
    void addDepth(Bin& bin, bool writes, i32 column, i32 row);
    void addTo(i32 column, i32 row, const Paint& paint);
    void addVertices(Waiting& next, const gs::Vertex* added, i32 number);
    void drawTile(const Bin& bin) const;
};

}  // namespace platform::raster
