#include "scenery/landscape/landscape.h"

#include <cstdio>

#include "core/maths/random.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/scene/scene_view.h"
#include "render/scene/visibility.h"
#include "render/shaders/crowd_shader.h"
#include "render/shaders/model_shaders.h"
#include "scenery/landscape/landscape_view.h"
#include "scenery/landscape/specular_highlights.h"
#include "scenery/set_pieces/crowd_flares.h"

namespace corvanta {

namespace {

constexpr int screenSide = 128, screenBits = 24;  // of the video screens' texture
constexpr f32 flareReach = 200;                   // metres from the camera
constexpr u32 betweenLevels = 5;                  // filter: linear in two levels, and between them
constexpr i32 crowdLevelBias = 9;                 // its first level serves up to some 25 m

// Prepared textures don't use their smaller levels, and would shimmer.
void useSmallerLevels(Texture& texture, i32 bias = 0) {
    texture.settings.lodBias = bias;
    texture.settings.minFilter = betweenLevels;
    texture.BuildRegisters();
}

// The tint of a record under the present clouds.
v4f tintOf(const LandscapeDrawRecord& record) {
    const LandscapePassState& state = LandscapePassState::current;
    return record.flags & LandscapeDrawRecord::castShadow ? v4f{1, 1, 1, state.shadowDepth}
           : record.flags & LandscapeDrawRecord::daylit   ? state.daylight
                                                          : LandscapeChunkPass::noTint;
}

}  // namespace

std::unique_ptr<Landscape> Landscape::CreateFromFile(StringRef path) {
    const std::unique_ptr<Input> stream = Input::open(path);
    LandscapeFile contents;
    if (stream && contents.Read(*stream))
        return std::unique_ptr<Landscape>(new Landscape(std::move(contents), path.beforeLast("/")));
    std::printf("%.*s is %s: it gives no landscape\n", path.length, path.text,
                stream ? "damaged" : "missing");
    return nullptr;
}

std::unique_ptr<Landscape> Landscape::CreateForTrack(StringRef model, bool arcade) {
    const String arcadeForm(model, "_arc.trd");
    std::unique_ptr<Landscape> landscape;
    if (arcade && Input::open(arcadeForm))
        landscape = CreateFromFile(arcadeForm);
    return landscape ? std::move(landscape) : CreateFromFile(String(model, ".trd"));
}

Landscape::Landscape(LandscapeFile contents, StringRef folder)
    : SceneObject(RL_Landscape, renders),
      file(std::move(contents)),
      envMapTexture(LoadOwnedTexture("Tracks/EnvMap/Gray1.mip")),
      crowdTexture(LoadOwnedTexture(String(folder, "/crowd.mip"))) {
    if (!crowdTexture)
        crowdTexture = LoadOwnedTexture("crowds/crowd.mip");
    if (crowdTexture)
        useSmallerLevels(*crowdTexture, crowdLevelBias);
    const TextureSettings clamped{.wrap = 0};
    screenTexture.reset(
        Renderer::textureManager->Create(screenSide, screenSide, screenBits, &clamped, true, true));

    for (const OwnedTexture& texture : file.textures)
        useSmallerLevels(*texture);
    for (const LandscapeDrawRecord& record : file.drawRecords)
        chunkSets.push_back({record.first, record.end, TextureOf(record)});
    for (CrowdBlock& block : file.crowdBlocks)
        SetCrowdSeed(block);

    current = this;
    SetDrawMode(bareMode);
}

Landscape::~Landscape() {
    if (current != this)
        return;
    SetDrawMode(bareMode);
    current = nullptr;
}

Texture* Landscape::TextureOf(const LandscapeDrawRecord& record) const {
    if (record.HasFileTexture())
        return file.textures[record.texture].get();
    return record.kind == LandscapeDrawRecord::Screen ? screenTexture.get() : nullptr;
}

void Landscape::SetDrawMode(i32 mode) {
    if (current)
        LandscapePassState::current.drawMode = mode;
}

void Landscape::Render(SceneView* sceneView) {
    const Viewport& viewport = *RenderState::currentViewport;
    const LandscapeView view(file, viewport, sceneView->reducedRange);
    Shader::Use(GetDefaultShader());
    Renderer::SetBlendMode(128, Blend::ByAlpha);
    LandscapePassState::current.SetWetness(weather->wetlevel);
    LandscapePassState::current.SetCloudDarkness(weather->cloudcolourlevel);
    states.ForceOpaque();

    if (sceneView->environmentMap) {
        view.MarkForEnvMap();
        DrawEnvMap();
    } else {
        view.MarkGridOnly();
        view.MarkInView();
        DrawDistant(*viewport.camera);
        DrawMain();
        if (GetDrawMode() != bareMode)
            DrawCrowd(view);
        DrawHighlights();
        DrawOverlays();
    }
    Shader::Use(GetDefaultShader());
    states.UseCutout();
}

// The distant landscape turns with the camera but never comes nearer.
void Landscape::DrawDistant(Camera& camera) {
    if (IsEmpty(LL_Distant))
        return;
    const Matrix own = camera.transform;
    camera.SetTransform({own.r0, own.r1, own.r2});
    states.UseOverlay();
    DrawList(LL_Distant, 0);
    camera.SetTransform(own);
}

void Landscape::DrawMain() {
    for (int detail = 0; detail < detailClasses; detail++) {
        if (!IsEmpty(LL_Opaque))
            states.UseOpaque();
        DrawList(LL_Opaque, detail);
        if (!IsEmpty(LL_CutOut))
            states.UseCutout();
        DrawList(LL_CutOut, detail);
    }
}

// Also picks one of the visible blocks at random for a flare.
void Landscape::DrawCrowd(const LandscapeView& view) {
    if (!crowdTexture)
        return;
    CrowdShader& shader = GetCrowdShader();
    shader.texture = crowdTexture.get();
    Shader::Use(shader);
    shader.BeginDraw();
    SendTransform(shader, 0, Matrix(), Shader::unclipped, false);

    const auto someBlocks = [this] { return size_t(RandomFloat() * f32(file.crowdBoxes.size() / 4)); };
    const CrowdFlareSpot* spot = nullptr;
    size_t pick = someBlocks(), drawn = 0;
    for (size_t i = 0; i < file.crowdBoxes.size(); i++) {
        const CrowdBox& box = file.crowdBoxes[i];
        v4f corners[8];
        BoxCorners(corners, box.Min(), box.Max());
        const int verdict = ClassifyBox(view.viewport.planes, corners);
        const f32 fade = view.crowdFade.At(box.SquaredDistanceTo(view.eye));
        if (verdict == culled || !(fade > 0))
            continue;
        file.crowdBlocks[i].alpha = u32(fade * 128);
        shader.EmitBlock(file.crowdBlocks[i], verdict != 0);
        if (drawn++ != pick)
            continue;
        if (box.MayHostFlare() && length(box.Min() - view.eye) < flareReach)
            spot = &file.flareSpots[i];
        else
            pick += someBlocks();
    }
    Shader::Use(GetDefaultShader());
    states.Forget();
    if (CrowdFlares::current)
        CrowdFlares::current->SetSource(spot);
}

void Landscape::DrawHighlights() {
    SpecularHighlights* const highlights = SpecularHighlights::current;
    if (!highlights)
        return;
    states.ForceOpaque();
    highlights->BeginPass();
    for (int detail = 0; detail < detailClasses; detail++) {
        DrawHighlightList(LL_RoadHighlights, detail, LandscapeDrawRecord::roadHighlight);
        DrawHighlightList(LL_BarrierHighlights, detail, LandscapeDrawRecord::barrierHighlight);
        DrawHighlightList(LL_MoreRoadHighlights, detail, LandscapeDrawRecord::roadHighlight);
        DrawHighlightList(LL_MoreBarrierHighlights, detail, LandscapeDrawRecord::barrierHighlight);
    }
    highlights->EndPass();
    states.Forget();
}

void Landscape::DrawOverlays() {
    if (IsEmpty(LL_Overlay) && IsEmpty(LL_SecondOverlay))
        return;
    Shader::Use(GetDefaultShader());
    states.UseOverlay();
    for (int detail = 0; detail < detailClasses; detail++) {
        DrawList(LL_Overlay, detail);
        DrawList(LL_SecondOverlay, detail);
    }
}

void Landscape::DrawEnvMap() {
    Texture::Bind(envMapTexture.get());
    Shader::Use(GetSphericalShader());
    for (size_t i = file.lists[LL_Opaque].first; i < file.lists[LL_CutOut].end; i++) {
        const u8 kind = file.drawRecords[i].kind;
        if (kind != LandscapeDrawRecord::Textured && kind != LandscapeDrawRecord::Untextured &&
            kind != LandscapeDrawRecord::Screen)
            continue;
        for (int detail = 0; detail < detailClasses; detail++)
            LandscapeChunkPass::Bare(detail, chunkSets[i], file.packets);
    }
}

void Landscape::DrawList(LandscapeList list, int detail) const {
    for (size_t i = file.lists[list].first; i < file.lists[list].end; i++)
        DrawRecord(i, detail);
}

void Landscape::DrawHighlightList(LandscapeList list, int detail, int selection) {
    if (!IsEmpty(list))
        SpecularHighlights::current->Select(selection);
    for (size_t i = file.lists[list].first; i < file.lists[list].end; i++) {
        const LandscapeDrawRecord& record = file.drawRecords[i];
        if (record.kind != LandscapeDrawRecord::Glossy) {  // drawn as in the other lists
            SpecularHighlights::current->EndPass();
            Shader::Use(GetDefaultShader());
            states.ForceOpaque();
            DrawRecord(i, detail);
            SpecularHighlights::current->BeginPass();
            continue;
        }
        SpecularHighlights::current->Select(record.highlight);
        LandscapeChunkPass::Specular(detail, chunkSets[i], file.packets);
    }
}

void Landscape::DrawRecord(size_t index, int detail) const {
    using Record = LandscapeDrawRecord;
    using Pass = LandscapeChunkPass;
    const Record& record = file.drawRecords[index];
    const v4f tint = tintOf(record);
    if (tint.w == 0)
        return;
    const auto draw = [&](auto pass, auto... tints) {
        pass(detail, chunkSets[index], file.packets, tints...);
    };
    switch (record.kind) {
        case Record::Textured:
            if ((record.flags & Record::unfaded) && !(record.flags & Record::daylit))
                return draw(Pass::Plain);
            return draw(Pass::Faded, tint);
        case Record::Untextured:
            return draw(Pass::FadedUntextured);
        case Record::CutOut:
            return draw(Pass::Faded, tint);
        case Record::Screen:
            return draw(Pass::FrameCopy);
        case Record::Glossy:
            if (record.flags & Record::withNormals)
                return draw(Pass::FadedMode6, tint);
            if (record.highlight == Record::roadHighlight)
                return draw(Pass::WeatherFaded, tint * (1 / tint.z));  // the hue alone, without the darkening
            return draw(Pass::Faded, tint);
    }
}

}  // namespace corvanta
