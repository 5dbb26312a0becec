#pragma once

#include "platform/packets.h"

// The read-out circuit: what it shows goes to the window and to the recorders.
namespace platform::display {

// The display's registers. Two circuits read a buffer each; with both on, their pictures are mixed.
struct Readout {
    u64 pmode, smode2, dispfb1, display1, dispfb2, display2, bgcolor;
};

void reset(i32 outputMode, bool interlaced, bool frameRead);  // 2 NTSC, 3 PAL, 0x50 progressive
Readout defaultReadout(i32 width, i32 height, i32 format);
void awaitVBlank();                 // until the next one starts; the caller helps to draw meanwhile
void show(const Readout& readout);  // takes the picture as soon as the last chain is drawn

// The text console has no picture here: what is printed goes to the host's console.
inline i32 openTextConsole() { return 0; }
inline void closeTextConsole(i32 /*id*/) {}

// PMODE: which circuits are on, and the first one's share of 255.
constexpr Field enable1{0, 1}, enable2{1, 1}, fixedShare{5, 1}, share{8, 8};
// DISPFB: the buffer, in pages of 8192 bytes and units of 64 pixels, and the first pixel that is read.
constexpr Field bufferPage{0, 9}, bufferWidth64{9, 6}, bufferFormat{15, 5}, bufferX{32, 11}, bufferY{43, 11};
// DISPLAY: the place on the screen. Magnification and size are stored minus one; x and width count
// magnified pixels.
constexpr Field screenX{0, 12}, screenY{12, 11}, magnification{23, 4}, screenWidth{32, 12},
    screenHeight{44, 11};

}  // namespace platform::display
