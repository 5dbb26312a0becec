#pragma once

#include "platform/gfx/gs_layout.h"

// Drawing memory, and transfers into it.
namespace platform::gs {

u8* memory();  // memorySize bytes, cleared once at the start

// Copies words out of a buffer with 32- or 24-bit pixels, `stride` words from one row to the next.
void readWords(const Buffer& buffer, u32 x, u32 y, u32 width, u32 height, u32* to, u32 stride);

void startTransfer(u64 bitbltbuf, u64 trxpos, u64 trxreg);
// Data beyond the rectangle is dropped. Data with a name, which no other data has, must stay unchanged until
// writeUploads: it is written into memory only when somebody needs its bytes there.
void transferData(const void* data, u32 bytes, u64 name = 0);
void writeUploads(u32 firstBlock, u32 blocks);  // called before these blocks are read, or changed otherwise
void writeUploads();                            // all of them

// Contents stamps: a block's stamp changes whenever its bytes do. Blocks that were uploaded with equal bytes
// have equal stamps; a block that is drawn into gets a new one each time.
inline constinit u64 stamps[memoryBlocks] = {};  // 0: nobody has asked since the upload
u64 hashBlock(u32 block);                        // computes the block's stamp
inline u64 stamp(u32 block) {
    const u64 known = stamps[block % memoryBlocks];
    return known ? known : hashBlock(block % memoryBlocks);
}
void stampDrawn(u32 firstBlock, u32 blocks);  // the rasteriser has written there
constexpr bool isDrawn(u64 blockStamp) { return blockStamp >> 63; }

u64 changes();  // counts transfers and drawings: while it stays the same, so do all stamps

}  // namespace platform::gs
