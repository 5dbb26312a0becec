#pragma once

#include <vector>

#include "render/packets/gs_write_block.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

class ImageTexture;

// A part of a decoded picture as a texture. It is uploaded from the picture's macroblocks, which are stored
// row by row.
class MovieTile : private PacketOwner {
public:
    struct Area {
        i32 x, y, width, height;  // macroblocks, from the top left corner
    };

    MovieTile(const Area& part, const Quadword* picture, i32 pictureColumns, u8 bitsPerPixel);
    virtual ~MovieTile() = default;

    void bind() const;  // nothing beyond its own texels is sampled
    // The share of the texture that the tile fills, from the top left corner.
    f32 shareAcross() const;
    f32 shareDown() const;

    const Area area;

private:
    static void writeUpload(const ImageTexture& texture, UploadList& to, void* tile);
    Quadword* Append(u32 quadwords) override;
    void addMacroblock(i32 column, i32 row, const Quadword* pixels, u32 quadwords);

    std::vector<Quadword> packet;
    OwnedTexture texture;
};

}  // namespace corvanta
