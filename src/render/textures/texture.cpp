#include "render/textures/texture.h"

#include <algorithm>

#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/renderer.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"

namespace corvanta {

namespace {

constexpr u32 levelFitEntry = 4;  // the vector unit fits K to the view before it sends the registers

// Of level n, in units of 64 texels.
u32 width64(const TextureDesc& desc, int n) {
    return gs::bufferWidth64(PsmForBpp(desc.bpp), desc.width >> n);
}

i32 levelConstant(i32 lodBias) { return i32(f32(lodBias + 10) * 0.05f * 80 + 5); }

bool findsItsLevel(const Texture& t) { return t.desc.maxLevel > 0 && t.settings.lodMethod == 0; }

}  // namespace

u32 PsmForBpp(u32 bits) {
    switch (bits) {
        case 4:
            return gs::T4;
        case 8:
            return gs::T8;
        case 16:
            return gs::CT16;
        case 24:
            return gs::CT24;
        default:
            return gs::CT32;
    }
}

Texture::Texture(const TextureDesc& description, const TextureSettings& sampling)
    : desc(description), settings(sampling) {
    desc.sizeLog2 = u8(gs::sizeLog2(desc.width) | gs::sizeLog2(desc.height) << 4);
    if (desc.bpp > 8)
        desc.clutBpp = 0;
    computeBlockOffsets();
    BuildRegisters();
}

Texture::~Texture() {
    if (gsAddress != notResident && Renderer::textureManager)
        Renderer::textureManager->Cache().Forget(*this);
}

void Texture::computeBlockOffsets() {
    const u32 bits = desc.bpp == 24 ? 32 : desc.bpp;
    for (int i = 0; i <= desc.maxLevel; i++) {
        const u32 w = std::max(1, desc.width >> i), h = std::max(1, desc.height >> i);
        const u32 area = (w * h * bits + 2047) / 2048;
        const u32 blocks = std::max(area, platform::graphics::footprintBlocks(PsmForBpp(desc.bpp), w, h));
        blockOffset[i + 1] = u16(blockOffset[i] + blocks);
    }
    const u32 tableBlocks = desc.bpp == 8 ? desc.clutBpp / 8 : desc.bpp == 4 ? 1 : 0;
    blockOffset[desc.maxLevel + 2] = u16(blockOffset[desc.maxLevel + 1] + tableBlocks);
}

void Texture::Bind(Texture* t) {
    if (!t)
        return;
    if (t->gsAddress == notResident)
        Renderer::textureManager->Cache().MakeResident(t);
    std::copy_n(t->registers, 8, MasterChain::Append(8));
}

void Texture::BindToStream(Texture* t, SpadStream& stream) {
    if (!t)
        return;
    if (t->gsAddress == notResident)
        Renderer::textureManager->Cache().MakeResidentToStream(stream, t);
    std::copy_n(t->registers, 8, stream.Append(8));
}

u32 Texture::firstBlock() const { return gsAddress == notResident ? 0 : gsAddress / 256; }

bool Texture::IsDrawable() const {
    return gsAddress != notResident && gsAddress % gs::pageBytes == 0 && desc.bpp >= 16;
}

u64 Texture::Frame() const {
    return gs::frame(gsAddress / gs::pageBytes, width64(desc, 0), PsmForBpp(desc.bpp));
}

u64 Texture::Tex0(u32 function) const {
    return gs::tex0(firstBlock(), width64(desc, 0), PsmForBpp(desc.bpp), desc.sizeLog2 & 15,
                    desc.sizeLog2 >> 4, function) |
           gs::tex0Table(firstBlock() + blockOffset[desc.maxLevel + 1], PsmForBpp(desc.clutBpp));
}

u64 Texture::miptbp(int firstLevel) const {
    u64 places = 0;
    for (int i = 0; i < 3; i++)
        places |= gs::MipTbp::block(i).put(firstBlock() + blockOffset[firstLevel + i]) |
                  gs::MipTbp::width64(i).put(width64(desc, firstLevel + i));
    return places;
}

void Texture::WriteRegisters(Quadword* to, u32 context) const {
    const bool fitted = findsItsLevel(*this);
    const i32 k = fitted ? levelConstant(settings.lodBias) : settings.lodBias;
    const struct {
        u64 value;
        u32 number;
    } pairs[] = {
        {Tex0(settings.function), gs::TEX0_1},
        {gs::tex1(settings.lodMethod & 1, desc.maxLevel, settings.magFilter, settings.minFilter, k) |
             gs::Tex1::findsPlaces.put(desc.maxLevel == 0),
         gs::TEX1_1},
        {miptbp(1), gs::MIPTBP1_1},
        {miptbp(4), gs::MIPTBP2_1},
        {gs::clamp(!(settings.wrap & 1), !(settings.wrap & 2), desc.width - 1, desc.height - 1), gs::CLAMP_1},
    };
    for (u32 i = 0; i < std::size(pairs); i++) {
        to[i + 2].half[0] = pairs[i].value;
        to[i + 2].half[1] = pairs[i].number + context;
    }
    FrameGsChunk(to, dma::cnt, std::size(pairs), fitted ? levelFitEntry : 2);
}

// Sets one level for all distances.
void Texture::UpdateRegisters() {
    BuildRegisters();
    const i32 k = settings.lodMethod ? settings.lodBias * 16 : -levelConstant(settings.lodBias);
    registers[3].half[0] = gs::tex1(true, desc.maxLevel, settings.magFilter, settings.minFilter, k);
    registers[7].word[0] = vif::mscal(2);
}

void Texture::Relocate() {
    registers[2].half[0] = Tex0(settings.function);
    registers[4].half[0] = miptbp(1);
    registers[5].half[0] = miptbp(4);
}

RenderTexture::RenderTexture(const TextureDesc& description, u32 address, const TextureSettings& sampling)
    : Texture(description, sampling) {
    gsAddress = address;
    Relocate();
}

}  // namespace corvanta
