#include "render/packets/direct_drawing.h"

#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/packets/render_state.h"
#include "render/render_target.h"
#include "render/renderer.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"

namespace corvanta {

namespace {

constexpr u32 farCornerShift = 8;  // half a texel

// Writes the registers of one drawing context, beginning with its target.
class DirectWriter {
public:
    DirectWriter(u32 drawingContext, u64 frame, int width, int height) : context(drawingContext) {
        gs::Frame::width64.set(frame, gs::bufferWidth64(gs::Frame::format.of(frame), u32(width)));
        chunk.Set(gs::FRAME_1 + context, frame);
        chunk.Set(gs::ZBUF_1 + context, gs::zbuf(0, gs::Z24) | gs::zbufMasked);
        chunk.Set(gs::XYOFFSET_1 + context, 0);
        chunk.Set(gs::SCISSOR_1 + context, gs::scissor(0, width - 1, 0, height - 1));
        chunk.Set(gs::TEST_1 + context, gs::depthAlways);
        chunk.Set(gs::PRMODECONT, 1);
    }

    void Sprite(const SpriteRecord& sprite) {
        const auto fixed = [](f32 value) { return u32(platform::toFixed4(value)); };
        Start(gs::sprite, sprite.registers, sprite.texture, sprite.blend);
        Corner(sprite.colour, fixed(sprite.x0), fixed(sprite.y0), fixed(sprite.tx0), fixed(sprite.ty0));
        Corner(sprite.colour, fixed(sprite.x1), fixed(sprite.y1), fixed(sprite.tx1) + farCornerShift,
               fixed(sprite.ty1) + farCornerShift);
    }

    void Quad(const QuadRecord& quad, bool textured, bool blend) {
        using gs::fixed4;
        const u32 u0 = fixed4(quad.tx0), u1 = fixed4(quad.tx1) + farCornerShift;
        const u32 v0 = fixed4(quad.ty0), v1 = fixed4(quad.ty1) + farCornerShift;
        Start(gs::triangleFan | gs::gouraud, quad.registers, textured, blend);
        Corner(quad.colours[0], fixed4(quad.x0), fixed4(quad.y0), u0, v0);
        Corner(quad.colours[1], fixed4(quad.x0), fixed4(quad.y1), u0, v1);
        Corner(quad.colours[2], fixed4(quad.x1), fixed4(quad.y1), u1, v1);
        Corner(quad.colours[3], fixed4(quad.x1), fixed4(quad.y0), u1, v0);
    }

private:
    void Start(u32 prim, const BlendRegisters* registers, bool textured, bool blend) {
        if (registers && registers != sent) {
            chunk.Set(gs::ALPHA_1 + context, registers->alpha);
            chunk.Set(gs::CLAMP_1 + context, registers->clamp);
            chunk.Set(gs::COLCLAMP, registers->colourClamp);
            sent = registers;
        }
        chunk.Set(gs::PRIM, prim | gs::byUv | (textured ? gs::textured : 0) | (blend ? gs::blended : 0) |
                                gs::Prim::context.put(context));
    }

    void Corner(u32 colour, u32 x, u32 y, u32 u, u32 v) {
        chunk.Set(gs::RGBAQ, gs::rgbaq(colour));
        chunk.Set(gs::UV, gs::uv(u, v));
        chunk.Set(gs::XYZ2, gs::xyz2(x, y, 0));
    }

    const u32 context;
    const BlendRegisters* sent = nullptr;
    GsChunkWriter chunk;
};

void giveBackFirstContext() {
    if (RenderState::currentViewport)
        RenderState::ApplyViewportTarget();
    else
        RenderState::CurrentTarget().context.Emit();
}

}  // namespace

void DrawTextureSprite(Texture* target, int width, int height, const SpriteRecord& sprite) {
    Renderer::textureManager->Cache().MakeResidentList({target, sprite.texture});
    if (!target || !target->IsDrawable())
        return;
    if (sprite.before)
        sprite.before->Emit();
    TextureManager::EmitRegisters(sprite.texture, 1);
    DirectWriter(1, target->Frame(), width, height).Sprite(sprite);
}

// Narrow strips gain nothing in this drawing memory: all is drawn in one piece.
void DrawSpriteInStrips(const RenderTarget& target, int width, int height, const SpriteRecord& sprite) {
    Texture::Bind(sprite.texture);
    if (sprite.before)
        sprite.before->Emit();
    DirectWriter(0, target.Frame(), width, height).Sprite(sprite);
    giveBackFirstContext();
}

void DrawQuadsInStrips(const RenderTarget& target, int width, int height, std::span<const QuadRecord> quads,
                       bool blend, Texture* texture) {
    Texture::Bind(texture);
    {
        DirectWriter writer(0, target.Frame(), width, height);
        for (const QuadRecord& quad : quads)
            writer.Quad(quad, quad.textured && texture, blend);
    }
    giveBackFirstContext();
}

}  // namespace corvanta
