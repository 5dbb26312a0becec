#pragma once

#include "render/packets/master_chain.h"

// 2D drawing over the scene. Coordinates are whole pixels from the top left of the draw target.

namespace corvanta {

class Texture;

// From a pixel of the draw target to the drawing's own coordinates, as of the last Setup2D.
inline i32 g_screenOffsetX = 0, g_screenOffsetY = 0;

void Setup2D();  // called before anything draws in 2D
void Begin2D();  // blending on, and no depth test
void End2D();

// An alpha of 128 is opaque, and with a texture 128 leaves its colours as they are.
constexpr u32 rgba(u8 red, u8 green, u8 blue, u8 alpha) {
    return red | green << 8 | blue << 16 | u32(alpha) << 24;
}
constexpr u32 withAlpha(u32 colour, u8 alpha) { return (colour & 0xFFFFFF) | u32(alpha) << 24; }
u32 faded(u32 colour, f32 share);  // its alpha times `share`, 0 to 1

// In pixels or texels. The right and bottom edges are exclusive.
struct Rect {
    bool operator==(const Rect&) const = default;

    i32 left, top, right, bottom;
};

// Values of the register PRIM, all with blending.
constexpr u64 flatSprites = 0x46, texturedSprites = 0x156, texturedStrip = 0x154;

u64 screenVertex(i32 x, i32 y);  // for the register XYZ2

void drawPanel(Rect place, u32 colour);
void drawSprite(Texture* texture, Rect place, Rect texels, u32 colour);

// Captions and overlays are laid out for 512 x 512 pixels, whatever the draw target's size.
constexpr i32 overlayOrigin = (4096 - 512) / 2;
u64 overlayVertex(i32 x, i32 y);

}  // namespace corvanta
