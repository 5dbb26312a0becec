#include "platform/gfx/raster/batch.h"

#include <emmintrin.h>

#include <algorithm>
#include <utility>

#include "platform/gfx/gs_layout.h"
#include "platform/gfx/gs_memory.h"

namespace platform::raster {
namespace {

// What is written next was last read by other cores; fetching it early saves most of the wait.
void fetchForWriting(const void* line) {
    asm volatile("prefetchw %0" : : "m"(*static_cast<const char*>(line)));
}

bool equal(const gs::Vertex& a, const gs::Vertex& b) {
    const auto half = [](const gs::Vertex& v, int i) {
        return _mm_loadu_si128(reinterpret_cast<const __m128i*>(&v) + i);
    };
    static_assert(sizeof(gs::Vertex) == 32);
    const __m128i same =
        _mm_and_si128(_mm_cmpeq_epi32(half(a, 0), half(b, 0)), _mm_cmpeq_epi32(half(a, 1), half(b, 1)));
    return _mm_movemask_epi8(same) == 0xFFFF;
}

}  // namespace

u32 Batch::pageOf(u32 format, u32 firstPage, i32 column, i32 row) const {
    const gs::Buffer buffer(*gs::pageLayout(format), firstPage * gs::pageBlocks, target.width64);
    return buffer.block(u32(column * tileWidth), u32(row * tileHeight)) / gs::pageBlocks;
}

u16 Batch::newChunk() {
    chunks[chunkCount].count = 0;
    return u16(chunkCount++);
}

void Batch::startBin(Bin& bin, i32 column, i32 row) {
    const u16 first = newChunk();
    bin = {first, first, true, false, false};
    usedBins[usedBinCount++] = u16(&bin - bins);
    const u32 page = pageOf(target.format, target.page, column, row);
    colourPages.set(page);
    writtenPages.set(page);
}

void Batch::addDepth(Bin& bin, bool writes, i32 column, i32 row) {
    const u32 page = pageOf(target.depthFormat, target.depthPage, column, row);
    depthPages.set(page);
    if (writes)
        writtenPages.set(page);
    bin.usesDepth = true;
    bin.writesDepth |= writes;
}

void Batch::addTo(i32 column, i32 row, const Paint& paint) {
    Bin& bin = bins[row * tilesAcross + column];
    if (!bin.used)
        startBin(bin, column, row);
    if (paint.usesDepth() > bin.usesDepth || paint.depthWrite > bin.writesDepth)
        addDepth(bin, paint.depthWrite, column, row);
    if (chunks[bin.last].count == std::size(chunks[0].primitives)) {
        const u16 next = newChunk();
        chunks[bin.last].next = next;
        bin.last = next;
    }
    Chunk& chunk = chunks[bin.last];
    chunk.primitives[chunk.count++] = u16(count);
}

// Strips and fans bring two vertices that are here already.
void Batch::addVertices(Waiting& next, const gs::Vertex* added, i32 number) {
    constexpr u16 none[3] = {};
    const u16* const before = count ? waiting[count - 1].vertices : none;
    const i32 known = count ? number : 0;
    next.vertices[1] = next.vertices[2] = 0;
    for (i32 i = 0; i < number; i++) {
        if (i < 2 && i < known && equal(vertices[before[i + 1]], added[i]))
            next.vertices[i] = before[i + 1];
        else if (i == 0 && known && equal(vertices[before[0]], added[0]))
            next.vertices[0] = before[0];
        else
            vertices[next.vertices[i] = u16(vertexCount++)] = added[i];
    }
}

// Neighbours in the bin that have the same paint go to its painter together.
void Batch::drawTile(const Bin& bin) const {
    const i32 number = i32(&bin - bins);
    Tile tile(target, number % tilesAcross * tileWidth, number / tilesAcross * tileHeight, bin.usesDepth);
    Shape shapes[128];
    u32 held = 0, paint = waiting[chunks[bin.first].primitives[0]].paint;
    const auto paintHeld = [&] { painters[paint](paints[paint], {shapes, std::exchange(held, 0)}, tile); };
    for (const Chunk* chunk = &chunks[bin.first];; chunk = &chunks[chunk->next]) {
        for (u32 i = 0; i < chunk->count; i++) {
            const Waiting& next = waiting[chunk->primitives[i]];
            if (next.paint != paint || held == std::size(shapes))
                paintHeld();
            paint = next.paint;
            const u16* const corners = next.vertices;
            __builtin_prefetch(&vertices[corners[0]]);
            __builtin_prefetch(&vertices[corners[2]]);
            shapes[held++] = {{&vertices[corners[0]], &vertices[corners[1]], &vertices[corners[2]]},
                              next.primitive};
        }
        if (chunk == &chunks[bin.last])
            break;
    }
    paintHeld();
    tile.store(bin.writesDepth);
}

void Batch::drawTiles() {
    for (u32 i; (i = nextBin++) < usedBinCount;)
        drawTile(bins[usedBins[i]]);
}

bool Batch::isWorthSharing() const {
    // Two tiles may lie on the same page when the buffers overlap or go round the end of memory.
    const u32 rows = u32(lastRow - firstRow + 1);
    const bool apart = (colourPages & depthPages).none() && rows * target.width64 <= pages;
    return usedBinCount >= 4 && apart;
}

void Batch::clear() {
    for (u32 page = 0; page < pages; page++)
        if (writtenPages[page])
            gs::stampDrawn(page * 32, 32);
    for (u32 i = 0; i < usedBinCount; i++)
        bins[usedBins[i]].used = false;
    vertexCount = count = paintCount = chunkCount = usedBinCount = 0;
    nextBin = 0;
    depthChosen = false;
    colourPages.reset();
    depthPages.reset();
    writtenPages.reset();
}

bool Batch::accepts(const Target& next, bool usesDepth) const {
    if (isEmpty())
        return true;
    if (next.page != target.page || next.width64 != target.width64 || next.format != target.format)
        return false;
    return !usesDepth || !depthChosen ||
           (next.depthPage == target.depthPage && next.depthFormat == target.depthFormat);
}

bool Batch::covers(u32 firstBlock, u32 blocks) const {
    if (isEmpty() || blocks == 0)
        return false;
    const u32 touched = std::min((firstBlock % 32 + blocks + 31) / 32, pages);
    for (u32 i = 0; i < touched; i++) {
        const u32 page = (firstBlock / 32 + i) % pages;
        if (colourPages[page] || depthPages[page])
            return true;
    }
    return false;
}

i32 Batch::addPaint(const Target& next, const Paint& paint) {
    if (paintCount == maxPaints)
        return -1;
    const Target before = target;
    target = next;
    if (depthChosen) {
        target.depthPage = before.depthPage;
        target.depthFormat = before.depthFormat;
    }
    depthChosen |= paint.usesDepth();
    paints[paintCount] = paint;
    painters[paintCount] = painterFor(paint);
    return i32(paintCount++);
}

bool Batch::add(i32 paint, Primitive primitive, const gs::Vertex* added, const Box& box) {
    const i32 left = box.left / tileWidth, right = (box.right - 1) / tileWidth;
    const i32 top = box.top / tileHeight, bottom = (box.bottom - 1) / tileHeight;
    if (count == maxPrimitives || vertexCount + 3 > maxVertices ||
        chunkCount + 2 * u32((right - left + 1) * (bottom - top + 1)) > maxChunks)
        return false;
    fetchForWriting(&vertices[vertexCount + 16]);
    fetchForWriting(&waiting[count + 50]);

    constexpr u8 vertexCounts[] = {1, 2, 3, 2};
    Waiting& next = waiting[count];
    addVertices(next, added, vertexCounts[int(primitive)]);
    next.paint = u16(paint);
    next.primitive = primitive;
    for (i32 row = top; row <= bottom; row++)
        for (i32 column = left; column <= right; column++)
            addTo(column, row, paints[paint]);
    firstRow = count ? std::min(firstRow, top) : top;
    lastRow = count ? std::max(lastRow, bottom) : bottom;
    count++;
    return true;
}

}  // namespace platform::raster
