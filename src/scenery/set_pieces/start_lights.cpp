#include "scenery/set_pieces/start_lights.h"

#include <cstdio>

#include "render/shaders/shader.h"
#include "track/track_data.h"
#include "ui/draw/debug_printer.h"

namespace corvanta {

namespace {

Matrix findGantry() {
    const std::span<const PositionEntry> found = g_TrackData
                                                     ? g_TrackData->positions->Section("startlights").Given()
                                                     : std::span<const PositionEntry>();
    if (found.empty()) {
        std::printf("NO STARTLIGHT POSITION IN TRACK!!!!\n\n\n");
        return {};
    }
    Matrix gantry = Matrix::RotationY(-found[0].heading);
    gantry.r3 = found[0].position;
    gantry.r3.w = 1;
    return gantry;
}

void loadLampPart(SkinnedModel& model, StringRef name, const Matrix& place) {
    constexpr f32 halfSize = 0.65f;  // m
    const String folder("Skins\\Toys\\StartLights\\", name, "\\");
    model.SetSkeleton(String(folder, "skeleton.skel"));
    model.Load(String(folder, name, ".skin"));
    model.bounds.SetCube(halfSize);
    model.SetRootMatrix(place);
}

}  // namespace

StartLights::StartLights() : SceneObject(RL_OrviksToys, renders | updates), gantry(findGantry()) {
    constexpr f32 spacing = 0.5f, drop = 0.6f;  // m
    f32 x = -spacing * f32(units.size() / 2);
    for (StartLightUnit& unit : units) {
        Matrix place = gantry;
        place.r3 = v4f{x, -drop, 0, 1} * gantry;
        x += spacing;
        loadLampPart(unit.housing, "startlightscase", place);
        loadLampPart(unit.redOff, "startlightsoffred", place);
        loadLampPart(unit.redOn, "startlightsonred", place);
        loadLampPart(unit.greenOff, "startlightsoffgreen", place);
        unit.redOn.SetDrawMode("startlight_diffuse", DrawMode::FullBright);
    }
}

// The last unit, which drivers see on the left, comes on first.
void StartLights::Update(FrameContext*) {
    const int phase = race->lightPhase;
    if (phase < TrackState::noLights || phase > TrackState::lightsOut)
        return;
    const int lit = phase == TrackState::lightsOut ? 0 : phase;
    for (int i = 0; i < TrackState::allLamps; i++)
        units[size_t(i)].redLit = i >= TrackState::allLamps - lit;
}

// Lit lamps come last: their glow lies over their neighbours.
void StartLights::Render(SceneView*) {
    if (!race->lightsShown)
        return;
    g_DebugPrinter->emitNormalBlend();
    for (StartLightUnit& unit : units) {
        unit.housing.UpdateAndDraw();
        if (!unit.redLit)
            unit.redOff.UpdateAndDraw();
        unit.greenOff.UpdateAndDraw();
    }
    for (StartLightUnit& unit : units)
        if (unit.redLit)
            unit.redOn.UpdateAndDraw();
    Shader::Use(GetDefaultShader());
}

}  // namespace corvanta
