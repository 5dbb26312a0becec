#include "cars/effects/id_symbols.h"

#include <algorithm>
#include <cmath>

#include "core/maths/trigonometry.h"
#include "core/streams/wad.h"
#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/render_target.h"
#include "render/shaders/shader.h"
#include "render/textures/texture.h"
#include "ui/draw/text_printer.h"

namespace corvanta {

namespace {

constexpr f32 symbolHeight = 2.5f, symbolBob = 0.5f;  // m
constexpr f32 symbolTurn = 0.05f;                     // radians in a frame

}  // namespace

void IdSymbolSlot::SetLabel(StringRef name) {
    constexpr int longest = 31;
    if (name != label)  // ignores case
        label = toUpperLatin1({name.text, std::min(name.length, longest)});
}

// Never destroyed: its textures would outlive the renderer.
IdSymbols& IdSymbols::Instance() {
    static IdSymbols* const symbols = new IdSymbols;
    return *symbols;
}

void IdSymbols::Load() {
    if (loaded)
        return;
    if (const Wad archive("cars/idsymbol/idsymbol.wad", "wad"); archive.found())
        model = LodModel::Load("wad:idsymbol", false, false);
    font = FontForDisplay("fonts/tv2004_frb");
    loaded = true;
}

void IdSymbols::Release() {
    model.Release();
    font = SharedFont();
    loaded = false;
}

void IdSymbols::Update() {
    for (IdSymbolSlot& slot : slots) {
        if (!slot.active)
            continue;
        slot.spin = std::fmod(slot.spin + symbolTurn, 2 * pi);
        slot.bobPhase = std::fmod(slot.bobPhase + symbolTurn, 2 * pi);
        slot.matrix = Matrix::RotationY(slot.spin);
        slot.matrix.r3 = {slot.position.x, slot.position.y + symbolHeight + symbolBob * sinf(slot.bobPhase),
                          slot.position.z, 1};
    }
}

// Labels come last, and nothing hides them.
void IdSymbols::Draw(const Viewport& viewport) {
    bool any = false;
    for (IdSymbolSlot& slot : slots) {
        slot.visibility = loaded ? Classify(slot, viewport) : culled;
        if (slot.visibility == culled)
            continue;
        any = true;
        DrawSymbol(slot);
    }
    if (!any)
        return;
    EmitGsRegisters({{gs::TEST_1, gs::depthAlways | gs::keepDepth}, {gs::ALPHA_1, gs::blendByAlpha}});
    for (const IdSymbolSlot& slot : slots)
        if (slot.visibility == 0)
            DrawLabel(slot, viewport);
    EmitGsRegisters({{gs::TEST_1, gs::depthGreater | gs::depthWhereSolid}});
}

int IdSymbols::Classify(const IdSymbolSlot& slot, const Viewport& viewport) const {
    if (!slot.active || slot.hiddenForView || slot.alpha <= 0)
        return culled;
    v4f box[8];
    BoxCorners(box, model.boundsCentre - model.boundsHalfExtent, model.boundsCentre + model.boundsHalfExtent);
    TransformBox(box, box, slot.matrix);
    if (ClassifyBox(viewport.planes, box) == culled)
        return culled;
    const auto isSeen = [&](v4f corner) { return PointInFrustum(viewport.planes, corner); };
    return std::ranges::all_of(box, isSeen) ? 0 : allPlanes;
}

void IdSymbols::DrawSymbol(const IdSymbolSlot& slot) const {
    if (model.levels.empty() || model.levels[0].empty())
        return;
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreater}});
    Texture::Bind(model.levels[0][0].texture);
    SetObjectTransform(shader, default_mode::litTinted, slot.matrix, slot.visibility, false);
    shader.SetColour({1, 1, 1, slot.alpha});
    model.EmitLevel(0, shader);
    shader.SetColour({1, 1, 1, 1});
}

// Draws the label with a black outline.
void IdSymbols::DrawLabel(const IdSymbolSlot& slot, const Viewport& viewport) const {
    const v4f place = viewport.ProjectToScreen(slot.matrix.r3);
    const i32 x = platform::truncToInt(place.x) - i32(gs::firstPlace(viewport.target->width) / 16);
    const i32 y = platform::truncToInt(place.y) - i32(gs::firstPlace(viewport.target->height) / 16);
    const u32 alpha = platform::truncToUnsigned(slot.alpha * 127) << 24;
    const auto print = [&](i32 right, i32 down, u32 colour) {
        TextPrinter{&*font, x + right, y + down, colour | alpha, Align::Centre, VerticalAlign::Centre}.draw(
            slot.label);
    };
    for (const i32 right : {-1, 1})
        for (const i32 down : {-1, 1})
            print(right, down, 0);
    print(0, 0, 0x7F7F7F);
}

}  // namespace corvanta
