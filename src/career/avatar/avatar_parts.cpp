#include "career/avatar/avatar_parts.h"

#include <algorithm>
#include <numbers>

#include "career/avatar/avatar_files.h"
#include "core/streams/input.h"
#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/packets/render_state.h"
#include "scenery/set_pieces/podium_head.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

constexpr AvatarRectangle viewportPresets[] = {
    {156, 215, 200, 200}, {381, 42, 70, 70}, {454, 55, 42, 42}, {458, 28, 42, 42}};

Matrix facingCameraAt(v4f position) {
    Matrix facing = Matrix::RotationY(std::numbers::pi_v<f32>);
    facing.r3 = position;
    return facing;
}

void placeViewport(Viewport& viewport, const AvatarRectangle& rectangle) {
    viewport.x = rectangle.left;
    viewport.y = rectangle.top;
    viewport.width = rectangle.width;
    viewport.height = rectangle.height;
}

}  // namespace

// ---- Both

AvatarPart::AvatarPart(StringRef name, v4f defaultPosition)
    : viewport(name), transform(facingCameraAt(defaultPosition)), home(defaultPosition) {
    placeViewport(viewport, viewportPresets[0]);
}

void AvatarPart::Load(i32 number) {
    if (number >= 0 && number != modelNumber && LoadModel(number))
        modelNumber = number;
}

void AvatarPart::Render() {
    constexpr f32 ambient = 76.0f / 255;
    if (!HasModel() || !viewport.IsComplete())
        return;
    RenderState::SetViewport(&viewport);
    FEView::get()->set3D(true);
    LightSet::global.ambient = {ambient, ambient, ambient, 1};
    LightSet::global.Update();
    DrawModel();
    loan.Lend();
    FEView::get()->set3D(false);  // makes the view's own viewport current again
}

void AvatarPart::Reset() {
    transform = facingCameraAt(home);
    fade = opaque;
}

void AvatarPart::Rotate(f32 x, f32 y, f32 z) {
    if (!HasModel())
        return;
    const v4f position = transform.r3;
    transform = Matrix::FromEuler(x, y, z);
    transform.r3 = position;
    OnRotated();
}

void AvatarPart::Position(f32 x, f32 y, f32 z) {
    if (HasModel())
        transform.r3 = {x, y, z, 1};
}

void AvatarPart::SetFade(f32 amount) {
    if (HasModel())
        fade = std::clamp(platform::truncToInt(amount * opaque + 0.5f), 0, opaque);
}

void AvatarPart::SetRectangle(const AvatarRectangle& rectangle) {
    if (HasModel())
        placeViewport(viewport, rectangle);
}

void AvatarPart::SetViewportPreset(i32 preset) {
    if (preset >= 0 && preset < std::ssize(viewportPresets))
        SetRectangle(viewportPresets[preset]);
}

// ---- The head

AvatarHead::AvatarHead() : AvatarPart("Career Head", {0, 0, 3, 1}) {}

AvatarHead::~AvatarHead() { loan.Reclaim(); }

bool AvatarHead::LoadModel(i32 number) {
    const String file = avatarHeadFile(number);
    if (!fileExists(file))
        return false;
    loan.Reclaim();
    model.reset();
    model = std::make_unique<PodiumHead>(Character(), file, &transform, &neck, PodiumHead::Cap::None, "hi");
    return true;
}

// Draws the depth first, so that only the nearest surface is blended in.
void AvatarHead::DrawModel() {
    constexpr v4f neckBelowHead{0, 0.1f, 0, 0};
    constexpr u64 onlyDepth = gs::depthGreater | gs::Test::ate.put(1) | gs::Test::afail.put(2);
    neck = facingCameraAt(transform.r3 - neckBelowHead);
    EmitGsRegisters({{gs::TEST_1, onlyDepth}});
    model->Draw(false, true);
    EmitGsRegisters({{gs::ALPHA_1, gs::alpha(0, 1, 2, 1, u32(fade))}, {gs::TEST_1, gs::depthGreaterOrEqual}});
    model->Draw(false, false);
}

// ---- The helmet

AvatarHelmet::AvatarHelmet() : AvatarPart("Career Helmet", {0, -0.15f, 4, 1}) {}

AvatarHelmet::~AvatarHelmet() { loan.Reclaim(); }

bool AvatarHelmet::LoadModel(i32 number) {
    const String matte = avatarHelmetFile(number, "HelmetHiMat.mip"),
                 shiny = avatarHelmetFile(number, "HelmetHiShiny.mip");
    if (!fileExists(matte) || !fileExists(shiny))
        return false;
    constexpr StringRef folder = "skins\\cockpit\\helmetHi\\";
    loan.Reclaim();
    model = std::make_unique<SkinnedModel>();
    model->SetSkeleton(String(folder, "skeleton.skel"));
    for (const StringRef skin : {"helmet.skin", "helmetempty.skin", "helmetvisor.skin"})
        model->Load(String(folder, skin));
    model->bounds.SetCube(0.35f);
    model->SwapTexture("j-buttonmat", matte, false);
    model->SwapTexture("j-buttonshiny", shiny, false);
    OnRotated();
    return true;
}

void AvatarHelmet::DrawModel() { model->UpdateAndDraw(); }

void AvatarHelmet::OnRotated() { model->SetRootMatrix(transform); }

}  // namespace corvanta
