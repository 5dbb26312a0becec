// The part of TextureManager that draws into textures.

#include "platform/gs_values.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/renderer.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"
#include "render/textures/vram_manager.h"

namespace corvanta {

namespace {

constexpr u32 halfTexel = 8;
constexpr u32 modulate = 0, decal = 1;  // functions of a texture
constexpr u64 bilinear = gs::tex1(false, 0, 1, 1, 0);
constexpr u64 noPixels = gs::scissor(1, 0, 1, 0);

TextureCache& textureCache() { return Renderer::textureManager->Cache(); }

bool becomesDrawable(Texture* t) {
    textureCache().MakeResident(t);
    return t && t->IsDrawable();
}

u64 wholeOf(const Texture& t) { return gs::scissor(0, t.desc.width - 1, 0, t.desc.height - 1); }

u64 frameAsTexture(const RenderTarget& frame, u32 function) {
    const u32 format = GsFormat(frame.colour->kind), width = u32(frame.width), height = u32(frame.height);
    return gs::tex0(frame.colour->start / gs::blockBytes, gs::bufferWidth64(format, width), format,
                    gs::sizeLog2(width), gs::sizeLog2(height), function);
}

// A picture in drawing memory that is stretched over a whole texture.
struct StretchedCopy {
    u64 source;  // as a texture
    i32 width, height;
    u64 clamp = 0;
    u32 colour = 0x80808080;
    u64 blend = 0;  // 0 for none
    u64 test = gs::depthAlways | gs::keepDepth;
    u64 kept = 0;  // bits of the destination that stay

    // Writes into the master chain if `stream` is null.
    void Write(SpadStream* stream, const Texture& to) const {
        const std::initializer_list<GsValue> registers = {
            {gs::TEXFLUSH, 0},
            {gs::TEX1_2, bilinear},
            {gs::TEX0_2, source},
            {gs::PABE, 0},
            {gs::FBA_2, 0},
            {gs::CLAMP_2, clamp},
            {gs::FRAME_2, to.Frame() | kept},
            {gs::ZBUF_2, gs::zbufMasked},
            {gs::XYOFFSET_2, 0},
            {gs::SCISSOR_2, wholeOf(to)},
            {gs::TEST_2, test},
            {gs::PRMODECONT, 1},
            {gs::ALPHA_2, blend},
            {gs::PRIM, gs::sprite | gs::textured | gs::byUv | gs::secondContext | (blend ? gs::blended : 0)},
            {gs::RGBAQ, gs::rgbaq(colour)},
            {gs::UV, gs::uv(halfTexel, halfTexel)},
            {gs::XYZ2, 0},
            {gs::UV, gs::uv(gs::fixed4(width) + halfTexel, gs::fixed4(height) + halfTexel)},
            {gs::XYZ2, gs::xyz2(gs::fixed4(to.desc.width), gs::fixed4(to.desc.height), 0)},
            {gs::TEXFLUSH, 0},
        };
        if (stream)
            EmitGsRegistersToStream(*stream, registers);
        else
            EmitGsRegisters(registers);
    }
};

StretchedCopy copyOf(const Texture& source, bool clamped) {
    const TextureDesc& desc = source.desc;
    return {.source = source.Tex0(modulate),
            .width = desc.width,
            .height = desc.height,
            .clamp = gs::clamp(clamped, clamped, desc.width - 1, desc.height - 1)};
}

// Makes both textures resident together. False when there is nothing to copy, or no room for it.
bool prepareCopy(SpadStream* stream, Texture* destination, Texture* source) {
    if (!destination || !source)
        return false;
    if (stream)
        textureCache().MakeResidentListToStream(*stream, {destination, source});
    else
        textureCache().MakeResidentList({destination, source});
    return destination->IsDrawable() && source->gsAddress != Texture::notResident;
}

void drawRectangle(u32 colour, u32 x0, u32 y0, u32 x1, u32 y1) {
    EmitGsRegisters({
        {gs::TEST_2, gs::depthAlways | gs::keepDepth},
        {gs::ALPHA_2, gs::blendByAlpha},
        {gs::PRMODECONT, 1},
        {gs::PRIM, gs::sprite | gs::blended | gs::byUv | gs::secondContext},
        {gs::RGBAQ, gs::rgbaq(colour)},
        {gs::XYZ2, gs::xyz2(x0, y0, 0)},
        {gs::XYZ2, gs::xyz2(x1, y1, 0)},
    });
}

}  // namespace

bool TextureManager::BeginDrawToTexture(Texture* t, int context) {
    const u32 c = u32(context);
    if (!becomesDrawable(t)) {
        EmitGsRegisters({{gs::SCISSOR_1 + c, noPixels}});
        return false;
    }
    EmitGsRegisters({
        {gs::TEXFLUSH, 0},
        {gs::FRAME_1 + c, t->Frame()},
        {gs::XYOFFSET_1 + c, gs::xyoffset(gs::firstPlace(t->desc.width), gs::firstPlace(t->desc.height))},
        {gs::SCISSOR_1 + c, wholeOf(*t)},
    });
    return true;
}

void TextureManager::RestoreDrawTarget(int select, int context) {
    const RenderTarget& target = Display::Buffer(select);
    const u32 c = u32(context);
    EmitGsRegisters({
        {gs::TEXFLUSH, 0},
        {gs::FRAME_1 + c, target.Frame()},
        {gs::XYOFFSET_1 + c, gs::xyoffset(gs::firstPlace(target.width), gs::firstPlace(target.height))},
        {gs::SCISSOR_1 + c, gs::scissor(0, target.width - 1, 0, target.height - 1)},
        {gs::ZBUF_1 + c, Display::DrawTarget().Zbuf()},
        {gs::PRMODECONT, 1},
    });
}

void TextureManager::BindFrameBuffer(int select, int context) {
    const u32 c = u32(context);
    EmitGsRegisters({
        {gs::TEX0_1 + c, frameAsTexture(Display::Buffer(select), decal)},
        {gs::TEX1_1 + c, bilinear | gs::Tex1::fixedLevel.put(1)},
        {gs::CLAMP_1 + c, gs::clamp(true, true, 511, 511)},
    });
}

void TextureManager::FillTexture(Texture* t, u32 colour) {
    if (!BeginDrawToTexture(t, 1))
        return;
    const u32 left = gs::firstPlace(t->desc.width), top = gs::firstPlace(t->desc.height);
    drawRectangle(colour, left, top, left + gs::fixed4(t->desc.width), top + gs::fixed4(t->desc.height));
}

void TextureManager::DrawIntoTexture(Texture* t, u32 colour, int x0, int y0, int x1, int y1) {
    if (!BeginDrawToTexture(t, 1))
        return;
    EmitGsRegisters({{gs::XYOFFSET_2, 0}, {gs::ZBUF_2, gs::zbufMasked}});
    drawRectangle(colour, u32(x0), u32(y0), u32(x1), u32(y1));
}

void TextureManager::CopyFrameToTexture(Texture* t, int select, u32 colour) {
    CopyFrameToTexture(t, Display::Buffer(select), colour);
}

void TextureManager::CopyFrameToTexture(Texture* t, const RenderTarget& frame, u32 colour) {
    if (!becomesDrawable(t))
        return;
    const StretchedCopy copy{.source = frameAsTexture(frame, modulate),
                             .width = frame.width,
                             .height = frame.height,
                             .colour = colour,
                             .test = gs::depthAlways | gs::keepDepthAndAlpha};
    copy.Write(nullptr, *t);
}

void TextureManager::CopyTextureToPacket(Texture* destination, Texture* source) {
    if (prepareCopy(nullptr, destination, source))
        copyOf(*source, true).Write(nullptr, *destination);
}

void TextureManager::CopyTextureToStream(SpadStream& stream, Texture* destination, Texture* source) {
    if (prepareCopy(&stream, destination, source))
        copyOf(*source, true).Write(&stream, *destination);
}

void TextureManager::CopyTextureToStreamWithMode(SpadStream& stream, Texture* destination, Texture* source,
                                                 u8 alpha) {
    if (!prepareCopy(&stream, destination, source))
        return;
    StretchedCopy copy = copyOf(*source, false);
    copy.colour = 0x808080 | u32(alpha) << 24;
    copy.blend = gs::blendByAlpha;
    copy.kept = gs::keepAlpha;
    copy.Write(&stream, *destination);
}

}  // namespace corvanta
