#include "platform/gfx/gs_memory.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "platform/gfx/blind.h"
#include "platform/gfx/contents_hash.h"
#include "platform/gfx/gs_columns.h"
#include "platform/gfx/raster/raster.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"

namespace platform::gs {
namespace {

alignas(8192) constinit u8 bytes[memorySize] = {};

constinit u64 lastDrawing = u64(1) << 63;
constinit u64 changeCount = 0;

constexpr u64 uploadedStamp(u64 hash) { return hash >> 1 | 1; }

// The rectangle that waits for its pixels.
struct Transfer {
    const PageLayout* layout;  // null when none waits
    u32 block, width64;
    u32 left, top, width, height;
    u32 x, y;  // of the next pixel, counted from the rectangle's first
    u8 cut[3];
    u32 cutBytes;  // of a 24-bit pixel that continues in the next piece

    void advance(u32 pixels) {
        x += pixels;
        y += x / width;
        x %= width;
    }
};
constinit Transfer transfer = {};

constexpr u32 lastCoordinate = 2047;  // what lies beyond is dropped

// Rows of a picture that fill whole blocks. Their data may wait until somebody needs the bytes in memory:
// most textures are uploaded again in each frame, are known by their stamps and were decoded long ago.
struct Rows {
    const PageLayout* layout;
    u32 block, pagesAcross;
    u32 left, top;
    const u8* data;
    u32 rowBytes;

    template <u32 bits>
    void writeColumns(const u8* from, u8* to) const {
#pragma GCC unroll 4
        for (u32 i = 0; i < 4; i++)
            columnFromRows<bits>(from + i * columnHeight(bits) * rowBytes, rowBytes, i % 2)
                .write(to + i * 64);
    }
    void write(u32 to) const {
        const u32 page = (to - block) / pageBlocks;
        const auto [column, row] = layout->corner[(to - block) % pageBlocks];
        const u32 x = (page % pagesAcross << layout->pageX) + column - left;
        const u32 y = (page / pagesAcross << layout->pageY) + row - top;
        const u8* const from = data + y * rowBytes + x * layout->bits / 8;
        u8* const place = bytes + to * 256;
        switch (layout->bits) {
            case 4:
                return writeColumns<4>(from, place);
            case 8:
                return writeColumns<8>(from, place);
            case 16:
                return writeColumns<16>(from, place);
            default:
                return writeColumns<32>(from, place);
        }
    }
};
constexpr u32 mostWaiting = 4096;
constinit Rows waiting[mostWaiting] = {};
constinit u32 waitingCount = 0;
constinit u16 waitingFor[memoryBlocks] = {};  // for each block: the rows that belong in it, counted from 1

void writeWaiting(u32 block) {
    if (const u32 number = std::exchange(waitingFor[block], 0))
        waiting[number - 1].write(block);
}

// `used` is the number of bits of a pixel in the data.

template <u32 used>
void writePixels(const Buffer& buffer, u32 x, u32 y, u32 count, const u8* data, u32 firstPixel) {
    if (x > lastCoordinate || y > lastCoordinate)
        return;
    count = std::min(count, lastCoordinate + 1 - x);
    forBlocks(buffer, x, y, x + count - 1, y, [](u32 block) {
        writeWaiting(block);
        stamps[block] = 0;
    });
    const PixelRow row(buffer, bytes, y);
    for (u32 i = 0; i < count; i++) {
        const u32 bit = (firstPixel + i) * used;
        u32 value = 0;
        std::memcpy(&value, data + bit / 8, (used + 7) / 8);
        row.set<used>(x + i, value >> bit % 8);
    }
}

void writePixels(const Buffer& buffer, u32 x, u32 y, u32 count, const u8* data, u32 firstPixel) {
    switch (buffer.layout.used) {
        case 4:
            return writePixels<4>(buffer, x, y, count, data, firstPixel);
        case 8:
            return writePixels<8>(buffer, x, y, count, data, firstPixel);
        case 16:
            return writePixels<16>(buffer, x, y, count, data, firstPixel);
        case 24:
            return writePixels<24>(buffer, x, y, count, data, firstPixel);
        default:
            return writePixels<32>(buffer, x, y, count, data, firstPixel);
    }
}

// Takes as many rows as fill whole blocks, and returns their number. Rows with a name wait.
u32 takeRows(const Buffer& buffer, const Transfer& t, const u8* data, u32 pixels, u64 name) {
    const PageLayout& layout = buffer.layout;
    const u32 across = 1u << layout.blockX, down = 1u << layout.blockY;
    const u32 top = t.top + t.y, rows = std::min(t.height - t.y, pixels / t.width) & -down;
    if (rows == 0 || layout.used != layout.bits || t.x || t.left % across || t.width % across || top % down ||
        t.left + t.width > std::min(buffer.pagesAcross << layout.pageX, lastCoordinate + 1) ||
        top + rows > lastCoordinate + 1 ||
        t.block + buffer.blocksTo(t.left + t.width - 1, top + rows - 1) > memoryBlocks)
        return 0;

    const Rows taken = {&layout, t.block, buffer.pagesAcross, t.left, top, data, t.width * layout.bits / 8};
    const u32 right = t.left + t.width - 1, bottom = top + rows - 1;
    if (name == 0) {
        forBlocks(buffer, t.left, top, right, bottom, [&](u32 block) {
            waitingFor[block] = 0;
            taken.write(block);
            if (graphics::blind)
                stamps[block] = 0;
            else
                hashBlock(block);  // while it is still in the nearest cache
        });
        return rows;
    }
    if (waitingCount == mostWaiting)
        writeUploads();
    waiting[waitingCount++] = taken;
    const u64 key = mix(mix(name, u64(t.width) << 32 | t.y),
                        u64(buffer.pagesAcross) << 48 | u64(layout.format) << 32 | t.left << 16 | top);
    forBlocks(buffer, t.left, top, right, bottom, [&](u32 block) {
        waitingFor[block] = u16(waitingCount);
        stamps[block] = uploadedStamp(mix(key, block - t.block));
    });
    return rows;
}

constexpr u32 pageWidth = 64, pageHeight = 32;  // of words

// Reads whole columns of one page.
void readWordsOfPage(const Buffer& buffer, u32 x, u32 y, u32 width, u32 height, u32* to, u32 stride) {
    const PageLayout& layout = buffer.layout;
    const u32 page = buffer.base + (y / pageHeight * buffer.pagesAcross + x / pageWidth) * pagePlaces;
    const u16* const columns = layout.column + x % pageWidth;
    for (u32 row = 0, rows; row < height; row += rows) {
        const bool odd = (y + row) % 2;
        rows = odd ? 1 : std::min(2u, height - row);
        const u32 inPage = layout.row[(y + row) % pageHeight];
        for (u32 i = 0; i < width; i += 8) {
            const u32 at = (page + (columns[i] ^ inPage)) % memoryPlaces / columnPlaces * 64;
            __builtin_prefetch(bytes + (at + pagePlaces / 2) % memorySize);
            const Column column = Column::read(bytes + at);
            u32* const target = to + row * stride + i;
            Words(odd ? column.row[1] : column.row[0]).write(target);
            if (rows == 2)
                column.row[1].write(target + stride);
        }
    }
}

}  // namespace

u8* memory() { return bytes; }

// Reads page by page, which is the order of memory.
void readWords(const Buffer& buffer, u32 x, u32 y, u32 width, u32 height, u32* to, u32 stride) {
    if ((x | width) % 8) {
        for (u32 i = 0; i < width * height; i++)
            std::memcpy(to + i / width * stride + i % width,
                        bytes + buffer.place(x + i % width, y + i / width) / 2, 4);
        return;
    }
    for (u32 row = 0, rows; row < height; row += rows) {
        rows = std::min(pageHeight - (y + row) % pageHeight, height - row);
        for (u32 i = 0, count; i < width; i += count) {
            count = std::min(pageWidth - (x + i) % pageWidth, width - i);
            readWordsOfPage(buffer, x + i, y + row, count, rows, to + row * stride + i, stride);
        }
    }
}

void startTransfer(u64 bitbltbuf, u64 trxpos, u64 trxreg) {
    transfer = {};
    transfer.block = BitBltBuf::block.of(bitbltbuf);
    transfer.width64 = BitBltBuf::width64.of(bitbltbuf);
    transfer.left = TrxPos::x.of(trxpos);
    transfer.top = TrxPos::y.of(trxpos);
    transfer.width = TrxReg::width.of(trxreg);
    transfer.height = TrxReg::height.of(trxreg);
    if (transfer.width && transfer.height)
        transfer.layout = pageLayout(BitBltBuf::format.of(bitbltbuf));
}

void transferData(const void* data, u32 size, u64 name) {
    Transfer& t = transfer;
    if (!t.layout || size == 0)
        return;
    const Buffer buffer(*t.layout, t.block, t.width64);
    raster::beforeChange(t.block, buffer.blocksTo(std::min(t.left + t.width - 1, lastCoordinate),
                                                  std::min(t.top + t.height - 1, lastCoordinate)));
    changeCount++;

    const u8* from = static_cast<const u8*>(data);
    const u32 used = t.layout->used;
    if (t.x || t.y)
        name = 0;
    if (t.cutBytes) {
        const u32 missing = 3 - t.cutBytes;
        std::memcpy(t.cut + t.cutBytes, from, missing);
        writePixels(buffer, t.left + t.x, t.top + t.y, 1, t.cut, 0);
        t.advance(1);
        from += missing;
        size -= missing;
        t.cutBytes = 0;
    }

    const u32 pixels = size * 8 / used;
    for (u32 done = 0; done < pixels && t.y < t.height;) {
        u32 count = t.width * takeRows(buffer, t, from + done * used / 8, pixels - done, name);
        if (count == 0) {
            count = std::min(pixels - done, t.width - t.x);
            writePixels(buffer, t.left + t.x, t.top + t.y, count, from, done);
        }
        done += count;
        t.advance(count);
    }
    if (used == 24) {
        t.cutBytes = size % 3;
        std::memcpy(t.cut, from + size - t.cutBytes, t.cutBytes);
    }
    if (t.y >= t.height)
        t.layout = nullptr;
}

void writeUploads(u32 firstBlock, u32 blocks) {
    if (waitingCount > 0)
        for (u32 i = 0; i < blocks; i++)
            writeWaiting((firstBlock + i) % memoryBlocks);
}

void writeUploads() {
    writeUploads(0, memoryBlocks);
    waitingCount = 0;
}

u64 hashBlock(u32 block) { return stamps[block] = uploadedStamp(contentsHash(bytes + block * 256, 256)); }

void stampDrawn(u32 firstBlock, u32 blocks) {
    for (u32 i = 0; i < blocks; i++)
        stamps[(firstBlock + i) % memoryBlocks] = ++lastDrawing;
    changeCount++;
}

u64 changes() { return changeCount; }

}  // namespace platform::gs

namespace platform::graphics {

u64 pictureName(const Quadword* data, u32 quadwords) { return gs::longHash(data, quadwords) | 1; }

void readImage(u32 block, u32 width64, u32 format, u32 x, u32 y, u32 w, u32 h, void* to) {
    if (format != gs::CT32) {
        std::printf("GS: can't read pixels of format 0x%02X back\n", format);
        return;
    }
    finishDrawing();
    const gs::Buffer buffer(*gs::pageLayout(format), block, width64);
    gs::readWords(buffer, x, y, w, h, static_cast<u32*>(to), w);
}

}  // namespace platform::graphics
