#pragma once

#include "platform/types.h"

// The drawing hardware. One thread at a time sends chains of packets.
namespace platform::graphics {

using MarkHandler = void (*)(void* argument, u32 mark);

// Has a chain drawn while the caller goes on. All that it refers to has to stay as it is until then. Marks
// are reported as the chain reaches them, by another thread.
void startVif1Chain(u32 firstTag, MarkHandler handler, void* argument);
void awaitChain();     // until the last chain is drawn; any thread may call this
void finishDrawing();  // until the last chain and all that was sent otherwise are drawn
// Calls the function when the last chain is drawn: at once, or before awaitChain returns, by another thread.
void whenDrawn(void (*work)());
// Starts a chain and awaits it; false: it was broken off.
bool runVif1Chain(u32 firstTag, MarkHandler handler, void* argument);

u32 runGifChain(u32 firstTag);                    // address behind the END tag's data; 0 when broken off
void sendGif(const void* packet, u32 quadwords);  // one packet outside a chain
// For the upper half of an image tag: the name of data that stays as it is. Chains that upload it again cost
// next to nothing.
u64 pictureName(const Quadword* data, u32 quadwords);
void copyFromScratchpad(u32 mainAddress, u32 scratchOffset, u32 quadwords);
bool sendVif0Chain(u32 firstTag);  // checked for soundness, its data ignored

// Goes through VIF codes with their data, of which the last code may lack some `missing` words. False at an
// unknown one.
bool passVifCodes(const u32* words, u32 count, u32& missing);

// Draws what waits, then copies pixels of format CT32 out of drawing memory.
void readImage(u32 block, u32 width64, u32 format, u32 x, u32 y, u32 w, u32 h, void* to);
u32 footprintBlocks(u32 format, u32 w, u32 h);  // blocks that a texture of this size really touches

}  // namespace platform::graphics
