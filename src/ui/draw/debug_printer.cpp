#include "ui/draw/debug_printer.h"

#include "models/skin/skin_resource_manager.h"
#include "platform/gs_values.h"
#include "render/packets/object_packets.h"
#include "render/shaders/shader.h"

namespace corvanta {
namespace {

void buildWith(GsRegisterPacket& packet, u32 reg, u64 value) {
    packet.Begin();
    packet.Set(reg, value);
    packet.End();
}

}  // namespace

void DebugPrinter::init() {
    constexpr u32 never = 0, greaterOrEqual = 5, keepColour = 1;  // of the alpha test
    whiteTexture = SharedImage("skins/mip/white.mip");
    buildWith(additiveBlend, gs::ALPHA_1, gs::alpha(0, 2, 0, 1));
    buildWith(normalBlend, gs::ALPHA_1, gs::alpha(0, 1, 0, 1));
    buildWith(depthWhereOpaque, gs::TEST_1, gs::test(1, greaterOrEqual, 126, keepColour, 0, 0, 1, 2));
    buildWith(noDepth, gs::TEST_1, gs::test(1, never, 0, keepColour, 0, 0, 0, 1));
    buildWith(noDepthWrite, gs::TEST_1, gs::test(1, never, 0, keepColour, 0, 0, 1, 2));
}

void DebugPrinter::resetLineShader() {
    Shader::Use(GetLineShader());
    SetObjectTransform(GetLineShader(), 0, Matrix(), Shader::unclipped, false);
    Shader::Use(GetDefaultShader());
}

void DebugPrinter::tick(f32 time) { g_SkinResourceManager->Tick(time); }

void drawQuad(Rect place, Rect texels, u32 colour) {
    GsChunkWriter writer;
    writer.Set(gs::TEST_1, gs::depthAlways);
    writer.Set(gs::PRIM, texturedStrip | gs::Prim::gouraud.put(1));
    for (const auto y : {&Rect::top, &Rect::bottom})
        for (const auto x : {&Rect::left, &Rect::right}) {
            writer.Set(gs::RGBAQ, gs::rgbaq(faded(colour, 0.5f)));
            writer.Set(gs::UV, gs::uv(gs::fixed4(texels.*x), gs::fixed4(texels.*y)));
            writer.Set(gs::XYZ2, overlayVertex(place.*x, place.*y));
        }
    writer.Set(gs::TEST_1, gs::depthGreater);
}

void drawTexturedRect(Rect place, u32 colour, const Texture& bound) {
    drawQuad(place, {0, 0, bound.desc.width, bound.desc.height}, colour);
}

void drawWhiteRect(Rect place, u32 colour) {
    Texture::Bind(g_DebugPrinter->whiteTexture);
    drawQuad(place, {0, 0, 16, 16}, colour);
}

}  // namespace corvanta
