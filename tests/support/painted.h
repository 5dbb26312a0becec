#pragma once

#include <functional>
#include <span>

#include "core/maths/vector.h"
#include "render/packets/packet_buffer.h"
#include "render/textures/owned_texture.h"

// Textures and meshes that tests and scenes make for themselves.
namespace corvanta {

// A texture of 32 bits, with red in the low byte and alpha 128 for opaque.
OwnedTexture paintTexture(int width, int height, const std::function<u32(int x, int y)>& texel,
                          const TextureSettings& settings = {});
OwnedTexture emptyTexture(int width, int height, int bpp = 32);  // to be drawn into

struct MeshCorner {
    v4f position;  // w as the shaders take it
    f32 s = 0, t = 0;
    u32 colour = 0x80808080;
    v4f normal{0, 1, 0, 0};
};
struct MeshStyle {
    bool textured = false;
    bool normals = false;
    bool blended = true;
};
PacketBuffer stripPacket(std::span<const MeshCorner> corners, MeshStyle style = {});

// Squares between the corners at(0, 0) and at(columns, rows).
PacketBuffer gridPacket(int columns, int rows, const std::function<MeshCorner(int column, int row)>& at,
                        MeshStyle style = {});

}  // namespace corvanta
