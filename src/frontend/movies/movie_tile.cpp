#include "frontend/movies/movie_tile.h"

#include <bit>

#include "platform/memory.h"
#include "platform/movie.h"
#include "render/packets/master_chain.h"
#include "render/textures/image_texture.h"
#include "render/textures/texture_pool.h"

namespace corvanta {
namespace {

using platform::memory::toDevice;
using platform::movie::macroblockSide;

f32 shareOfPowerOfTwo(u16 texels) { return f32(texels) / f32(std::bit_ceil(texels)); }

}  // namespace

MovieTile::MovieTile(const Area& part, const Quadword* picture, i32 pictureColumns, u8 bitsPerPixel)
    : area(part) {
    constexpr size_t quadwordsEach = 6;  // of the packet, for a macroblock
    const u32 pixelQuadwords = macroblockSide * macroblockSide * bitsPerPixel / 128;
    packet.reserve(size_t(area.width * area.height) * quadwordsEach + 1);
    for (i32 row = 0; row < area.height; row++)
        for (i32 column = 0; column < area.width; column++)
            addMacroblock(column, row,
                          picture + u32((area.y + row) * pictureColumns + area.x + column) * pixelQuadwords,
                          pixelQuadwords);
    packet.push_back(dma::tag(dma::ret));

    TextureDesc desc;
    desc.width = u16(area.width * macroblockSide);
    desc.height = u16(area.height * macroblockSide);
    desc.bpp = bitsPerPixel;
    texture.reset(Renderer::textureManager->Pool().CreateTexture(desc, {}, {.wrap = 0}, writeUpload, this,
                                                                 "film tile"));
}

Quadword* MovieTile::Append(u32 quadwords) {
    packet.resize(packet.size() + quadwords);
    return &packet[packet.size() - quadwords];
}

void MovieTile::addMacroblock(i32 column, i32 row, const Quadword* pixels, u32 quadwords) {
    packet.push_back(dma::tag(dma::cnt | 4));
    GS_WriteBlock registers(*this);
    registers.Begin();
    registers.TRXPOS(0, u32(column * macroblockSide), u32(row * macroblockSide), 0, 0);
    registers.TRXDIR(0);
    registers.End();
    packet.push_back({.half = {gif::imageTag(quadwords), 0}});
    packet.push_back(dma::tag(dma::ref | quadwords, toDevice(pixels)));
}

void MovieTile::writeUpload(const ImageTexture& texture, UploadList& to, void* tile) {
    const u32 format = PsmForBpp(texture.desc.bpp), width64 = gs::bufferWidth64(format, texture.desc.width);
    Quadword* const upload = to.Append(5);
    upload[0] = dma::tag(dma::cnt | 3);
    upload[1] = {.half = {gif::registersTag(2), gif::addressAndData}};
    upload[2] = {.half = {gs::bitbltbuf(texture.gsAddress / gs::blockBytes, width64, format), gs::BITBLTBUF}};
    upload[3] = {.half = {gs::trxreg(macroblockSide, macroblockSide), gs::TRXREG}};
    upload[4] = dma::tag(dma::call, toDevice(static_cast<const MovieTile*>(tile)->packet.data()));
}

void MovieTile::bind() const {
    using gs::Clamp;
    constexpr u32 toRegion = 2;
    Texture::Bind(texture.get());
    EmitGsRegisters(
        {{gs::CLAMP_1,
          Clamp::mode(0).put(toRegion) | Clamp::max(0).put(u32(area.width * macroblockSide - 1)) |
              Clamp::mode(1).put(toRegion) | Clamp::max(1).put(u32(area.height * macroblockSide - 1))}});
}

f32 MovieTile::shareAcross() const { return shareOfPowerOfTwo(u16(area.width * macroblockSide)); }

f32 MovieTile::shareDown() const { return shareOfPowerOfTwo(u16(area.height * macroblockSide)); }

}  // namespace corvanta
