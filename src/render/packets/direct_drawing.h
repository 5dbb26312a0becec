#pragma once

#include <span>

#include "platform/types.h"

// Upright rectangles drawn without shaders and depth. Coordinates are pixels from the target's upper left
// corner and must not be negative; colours have red in the low byte, and 128 is full.
namespace corvanta {

class GsRegisterPacket;
class Texture;
struct RenderTarget;

struct BlendRegisters {
    u64 alpha, clamp, colourClamp;
};

struct SpriteRecord {
    f32 x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    f32 tx0 = 0, ty0 = 0, tx1 = 0, ty1 = 0;  // texels
    Texture* texture = nullptr;              // null for a plain colour
    u32 colour = 0x80808080;
    bool blend = false;
    const BlendRegisters* registers = nullptr;  // null: those in force
    const GsRegisterPacket* before = nullptr;   // emitted first
};

struct QuadRecord {
    i32 x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    u32 colours[4] = {0x80808080, 0x80808080, 0x80808080, 0x80808080};  // from (x0, y0) round by (x0, y1)
    bool textured = false;
    i32 tx0 = 0, ty0 = 0, tx1 = 0, ty1 = 0;     // texels
    const BlendRegisters* registers = nullptr;  // null: those in force
};

// Draws into a texture by the second drawing context, which keeps that target.
void DrawTextureSprite(Texture* target, int width, int height, const SpriteRecord& sprite);

// These draw into a render target by the first context, which is then given back to the current viewport.
void DrawSpriteInStrips(const RenderTarget& target, int width, int height, const SpriteRecord& sprite);
void DrawQuadsInStrips(const RenderTarget& target, int width, int height, std::span<const QuadRecord> quads,
                       bool blend, Texture* texture);

}  // namespace corvanta
