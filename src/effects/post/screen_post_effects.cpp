#include "effects/post/screen_post_effects.h"

#include <algorithm>

#include "effects/post/haze_source.h"
#include "effects/screen_image.h"
#include "platform/numbers.h"
#include "render/packets/depth_alpha_remap.h"
#include "render/scene/camera.h"
#include "render/shaders/shader.h"

namespace corvanta {

namespace {

using platform::safeDivide;

constexpr TextureSettings noiseSampling{.magFilter = 0};
constexpr u64 leaveColour = gs::alpha(2, 2, 2, 1);  // only alpha is drawn
constexpr f32 shortestLength = 0.001f;              // m

// The depth buffer's value at `distance` metres.
u32 depthAt(const Camera& camera, f32 distance) {
    constexpr f32 nearest = 0xFFFFFF;
    const auto inverse = [](f32 metres) { return 1 / std::max(shortestLength, metres); };
    const f32 far = inverse(camera.farClip);
    const f32 share = safeDivide(inverse(distance) - far, inverse(camera.nearClip) - far);
    return u32(std::clamp(share, 0.0f, 1.0f) * nearest);
}

void fillAlpha(const ScreenArea& area, u32 alpha) {
    EmitGsRegisters({{gs::ALPHA_1, leaveColour},
                     {gs::TEST_1, gs::depthAlways | gs::keepDepth},
                     {gs::PRIM, gs::sprite | gs::blended},
                     {gs::RGBAQ, gs::rgbaq(alpha << 24)},
                     {gs::XYZ2, area.FirstCorner()},
                     {gs::XYZ2, area.LastCorner()}});
}

// Draws planes across the view, the farthest and thickest first. A pixel takes only the first plane in front
// of it: the highest bit of its alpha is set until a plane has drawn there.
void drawFog(const Viewport& viewport, const DistanceFog& fog) {
    constexpr int maxPlanes = 128;
    constexpr u64 whereStillClear = gs::Test::date.put(1) | gs::Test::datm.put(1);
    const ScreenArea area = ScreenArea::Of(viewport);
    const int count = std::clamp(fog.planeCount, 0, maxPlanes);
    fillAlpha(area, 0x80);

    GsChunkWriter writer;
    writer.Set(gs::ALPHA_1, gs::blendByAlpha);
    writer.Set(gs::TEST_1, gs::depthGreaterOrEqual | gs::keepDepth | whereStillClear);
    for (int plane = count - 1; plane > 0; plane--) {  // the nearest is clear
        const u32 alpha = platform::truncToUnsigned((fog.density * 127 * f32(plane) + 0.5f) / f32(count));
        const u32 depth =
            depthAt(*viewport.camera, fog.start + f32(plane) * (fog.end - fog.start) / f32(count));
        writer.Set(gs::RGBAQ, gs::rgbaq((fog.colour & 0xFFFFFF) | std::min(alpha, 127u) << 24));
        writer.Set(gs::XYZ2, area.FirstCorner(depth));
        writer.Set(gs::XYZ2, area.LastCorner(depth));
    }
}

// Uploads the palette as a colour table, within the frame's chain, because each view may have its own.
void uploadDepthPalette(const ScreenPostEffects::DepthPalette& palette, u32 address) {
    constexpr u32 side = 16, dataQuadwords = side * side / 4, quadwords = 6 + dataQuadwords;
    Quadword* const packet = MasterChain::Append(1 + quadwords);
    packet[0] = dma::tag(dma::cnt | quadwords, 0, vif::flushe, vif::direct(quadwords));
    packet[1] = {.half = {gif::registersTag(4, false), gif::addressAndData}};
    packet[2] = {.half = {gs::bitbltbuf(address / gs::blockBytes, 1, gs::CT32), gs::BITBLTBUF}};
    packet[3] = {.half = {gs::trxpos(0, 0), gs::TRXPOS}};
    packet[4] = {.half = {gs::trxreg(side, side), gs::TRXREG}};
    packet[5] = {.half = {0, gs::TRXDIR}};
    packet[6] = {.half = {gif::imageTag(dataQuadwords), 0}};
    for (u32 i = 0; i < palette.size(); i++) {
        const u32 place = (i & ~24u) | (i & 8) << 1 | (i & 16) >> 1;  // tables have bits 3 and 4 exchanged
        packet[7 + place / 4].word[place % 4] = palette[i] * 0x01010101u;
    }
}

}  // namespace

ScreenPostEffects::ScreenPostEffects()
    : hazeNoise(LoadOwnedTexture("Noise3.mip", noiseSampling)),
      distanceNoise(LoadOwnedTexture("Noise4.mip", noiseSampling)) {
    if (g_screenImageBlock)
        GetDepthAlphaRemap().BuildBlocks(ScreenImage::LastPage());
}

void ScreenPostEffects::Render(const Viewport& viewport, PostEffectSettings& settings) {
    constexpr f32 noiseStep = 0.01f;
    Shader::Use(GetDefaultShader());
    if (const DistanceFog fog = settings.GetFog(); fog.enabled)
        drawFog(viewport, fog);
    if (settings.depthOfField.enabled && g_screenImageBlock)
        DrawDepthOfField(viewport, settings.depthOfField);
    noisePhase = std::fmod(noisePhase + noiseStep, 1.0f);
    if (hazeNoise)
        DrawHeatHaze(viewport, settings.distanceNoise);
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreater | gs::depthWhereSolid}});
}

ScreenPostEffects::DepthPalette ScreenPostEffects::BuildDepthPalette(const Camera& camera,
                                                                     const DepthOfField& lens) {
    constexpr u32 mostBlurred = 96;
    const f32 far = 1 / std::max(shortestLength, camera.farClip),
              near = 1 / std::max(shortestLength, camera.nearClip);
    const auto distanceAt = [&](size_t i) { return safeDivide(1, far + (near - far) * f32(i) / 255); };
    DepthPalette palette;
    for (size_t i = 0; i < palette.size(); i++) {
        const f32 offFocus = (distanceAt(i) + distanceAt(i + 1)) / 2 - lens.focus;
        const f32 blur = offFocus * offFocus / std::max(shortestLength, lens.spread);
        palette[i] = u8(std::min(platform::truncToUnsigned(blur), mostBlurred));
    }
    return palette;
}

void ScreenPostEffects::DrawDepthOfField(const Viewport& viewport, const DepthOfField& lens) {
    uploadDepthPalette(BuildDepthPalette(*viewport.camera, lens), ScreenImage::LastPage());
    EmitGsRegisters({{gs::TEXFLUSH, 0}, {gs::TEX1_1, gs::tex1(true, 0, 0, 0, 0)}});
    EmitVifFlushA();
    GetDepthAlphaRemap().Emit();
    RenderState::ApplyViewportTarget();
    blurChain.BlurFull(ScreenArea::Of(viewport));
}

// Draws only where air trembles. Distant air does so only while some source's band is in view.
void ScreenPostEffects::DrawHeatHaze(const Viewport& viewport, const DistanceNoise& noise) {
    constexpr f32 faintestNoise = 1.0f / 128;
    const ScreenArea view = ScreenArea::Of(viewport);
    const bool distanceTrembles = distanceNoise && noise.intensity > faintestNoise;
    ScreenArea area;
    for (const HazeSource& source : HazeSources())
        if (const auto band = source.BandIn(viewport))
            area = distanceTrembles ? view : area.With(band->area.Within(view));
    if (area.IsEmpty())
        return;

    fillAlpha(area, 0);
    EmitGsRegisters({{gs::TEST_1, gs::depthGreaterOrEqual | gs::keepDepth}});
    if (distanceTrembles)
        DrawDistantNoise(area, depthAt(*viewport.camera, noise.distance));
    Texture::Bind(hazeNoise.get());
    for (const HazeSource& source : HazeSources())
        if (const auto band = source.BandIn(viewport))
            source.Draw(*band);
    blurChain.BlurHalf(area);
}

// The noise repeats twice each way, and grows stronger downwards.
void ScreenPostEffects::DrawDistantNoise(const ScreenArea& area, u32 depth) const {
    constexpr f32 repeats = 2;
    Texture::Bind(distanceNoise.get());
    GsChunkWriter writer;
    writer.Set(gs::PRIM, gs::triangleStrip | gs::gouraud | gs::textured | gs::blended);
    for (const bool bottom : {false, true})
        for (const bool right : {false, true}) {
            writer.Set(gs::RGBAQ, gs::rgbaq(bottom ? 0x80808080 : 0x40808080));
            writer.Set(gs::ST, gs::st(right ? repeats : 0, noisePhase + (bottom ? repeats : 0)));
            writer.Set(gs::XYZ2, ScreenArea::Corner(right ? area.right : area.left,
                                                    bottom ? area.bottom : area.top, depth));
        }
}

}  // namespace corvanta
