#pragma once

#include "platform/types.h"

// The drawing hardware. Only one thread at a time may send chains of packets.
namespace platform::graphics {

using MarkHandler = void (*)(void* argument, u32 mark);

// Draws a chain while the caller goes on. All that the chain refers to must stay unchanged until it is drawn.
// Marks are reported as the chain reaches them, usually by another thread.
void startVif1Chain(u32 firstTag, MarkHandler handler, void* argument);
void awaitChain();     // until the last chain is drawn; any thread may call this
void finishDrawing();  // until the last chain and everything else that was sent are drawn
// Calls the function when the last chain is drawn: at once, or by another thread before awaitChain returns.
void whenDrawn(void (*work)());
// Returns when the chain is drawn; false when it was broken off.
bool runVif1Chain(u32 firstTag, MarkHandler handler, void* argument);

u32 runGifChain(u32 firstTag);                    // address after the END tag's data; 0 when broken off
void sendGif(const void* packet, u32 quadwords);  // one packet outside a chain
// Names the data of an image, for the upper half of its tag. The data must stay unchanged; chains that upload
// it again then cost next to nothing.
u64 pictureName(const Quadword* data, u32 quadwords);
void copyFromScratchpad(u32 mainAddress, u32 scratchOffset, u32 quadwords);
bool sendVif0Chain(u32 firstTag);  // checked for soundness, its data ignored

// Walks over VIF codes and their data, which may be cut anywhere: `missing` counts the words that the last
// code still lacks. False at an unknown code.
bool passVifCodes(const u32* words, u32 count, u32& missing);

// Draws what waits, then copies pixels of format CT32 out of drawing memory.
void readImage(u32 block, u32 width64, u32 format, u32 x, u32 y, u32 w, u32 h, void* to);
u32 footprintBlocks(u32 format, u32 w, u32 h);  // blocks that a texture of this size really touches

}  // namespace platform::graphics
