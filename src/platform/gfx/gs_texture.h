#pragma once

#include "platform/gfx/draw_state.h"
#include "platform/gfx/texel_pairs.h"

// Textures as the rasteriser samples them, decoded from drawing memory and kept for as long as their
// contents stay the same.
namespace platform::gs {

struct TexelRectangle {
    u32 x0, y0, x1, y1;  // of level 0, bounds inclusive
};

struct DecodedTexture {
    TexelPairs level[7];
    u32 levels = 0;
    TexelRectangle decoded{};        // only these texels of level 0 are there
    u32 firstBlock = 0, blocks = 0;  // where the picture is in drawing memory
    u64 contents = 0;                // a hash of its texels
};

struct TextureSize {
    u32 width, height;  // of level 0, in texels
};
TextureSize textureSize(u64 tex0);
u32 usedLevels(u64 tex1);  // 1 when the registers always choose level 0

// The texture that `state` selects. Large ones are decoded only where the rectangle reaches. The texture
// stays as it is until releaseTextures. Null when its format isn't known, or there is no room for it.
const DecodedTexture* acquireTexture(const DrawState& state, const TexelRectangle& reached);
void releaseTextures();  // called when the batch that used them is drawn

}  // namespace platform::gs
