#pragma once

#include "platform/packets.h"

// Drawing memory, and transfers into it.
namespace platform::gs {

u8* memory();  // memorySize bytes, cleared once at the start

void startTransfer(u64 bitbltbuf, u64 trxpos, u64 trxreg);
void transferData(const void* data, u32 bytes);  // what goes beyond the rectangle is dropped

// Contents stamps: a block's stamp changes whenever its bytes do.
u64 stamp(u32 block);
void stampDrawn(u32 firstBlock, u32 blocks);  // the rasteriser has written there

}  // namespace platform::gs
