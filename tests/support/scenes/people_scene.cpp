#include "tests/support/scenes/people_scene.h"

#include <cmath>
#include <numbers>

#include "core/maths/trigonometry.h"
#include "devices/input_device.h"
#include "devices/polled_device.h"
#include "models/model_drawing.h"
#include "render/display.h"
#include "render/packets/direct_drawing.h"
#include "render/packets/master_chain.h"
#include "render/packets/render_state.h"
#include "render/renderer.h"
#include "render/shaders/shader.h"
#include "sample/gen/people/face.h"
#include "tests/support/car_scene.h"

namespace corvanta {

namespace {

constexpr const char* castNames[] = {"mechanic", "woman", "man", "driver"};

}  // namespace

PortraitStudio::PortraitStudio(f32 eyeHeight, f32 pictureHeight)
    : key({0.45f, -0.55f, 0.7f, 0}, 0x8C98A0), fill({-0.8f, -0.1f, -0.3f, 0}, 0x403430) {
    constexpr f32 distance = 6, downwards = 0.09f;  // in heights of the picture; radians
    Matrix camera = Matrix::RotationX(eyeHeight > 0 ? downwards : 0);
    camera.r3 = v4f{0, eyeHeight, 0, 1} - camera.r2 * (distance * pictureHeight);
    view.camera.SetLens(camera, false, std::atan(0.5f / distance));
    LightSet::global.ambient = {0.5f, 0.5f, 0.52f, 1};
    LightSet::global.AddLight(&key);
    LightSet::global.AddLight(&fill);
}

PortraitStudio::~PortraitStudio() { LightSet::global.Clear(); }

void PortraitStudio::BeginFrame() {
    constexpr f32 turnPerPicture = 0.03f, picturesPerSecond = 50;
    PolledDevice::PollAll();
    if (const InputDevice* const pad = InputDevice::Find(StringRef("pad(0/0)").hash())) {
        const auto isHeld = [pad](int button) { return (pad->buttons >> button & 1) != 0; };
        turned += turnPerPicture * f32(isHeld(buttonLeft) - isHeld(buttonRight));
        showsFar = isHeld(buttonCross);
    }
    g_SkinResourceManager->Tick(f32(picture++) / picturesPerSecond);

    Display::BeginFrame(true);
    Shader::Use(GetDefaultShader());
    RenderState::SetViewport(&view.viewport);
    const QuadRecord wall{
        0, 0, Display::width, Display::height, {background, background, background, background}};
    DrawQuadsInStrips(Display::DrawTarget(), Display::width, Display::height, {&wall, 1}, false, nullptr);
    Renderer::SetBlendMode(128, Blend::ByAlpha);
}

Matrix PortraitStudio::PlaceAt(f32 x, f32 y) const {
    Matrix place = Matrix::RotationY(std::numbers::pi_v<f32> + turned);
    place.r3 = {x, y, 0, 1};
    return place;
}

ShownFigure::ShownFigure(StringRef name) {
    const String folder("Skins\\People\\", name, "\\");
    near.SetSkeleton(String(folder, "skeleton.skel"));
    near.Load(String(folder, "near.skin"));
    near.bounds.Set({-1, 0, -1}, {1, 2.3f, 1});
    near.cullMatrixIndex = 2;
    far.ShareSkeleton(near);
    far.ShareBoneMatrices(near);
    far.Load(String(folder, "far.skin"));
    shadow = std::make_unique<FootShadow>(near);
}

void ShownFigure::Draw(bool isFar) {
    near.EnsurePose();
    const int verdict = near.IsVisible();
    if (verdict < 0)
        return;
    Model::DrawSkinnedSwitched(isFar ? far : near, verdict > 0);
    shadow->Draw(verdict > 0);
}

// Of the positions of a chunk, all but the first two complete a triangle unless their w says otherwise.
int TrianglesOfSkins(const PosedModel& model) {
    int triangles = 0;
    for (const SkinInstance& instance : model.skins)
        for (const SkinBatch& batch : instance.skin->batches)
            for (const SkinMesh& mesh : batch.meshes) {
                const std::span words(mesh.packet.data[0].word, mesh.packet.size / sizeof(u32));
                for (size_t at = 0; at < words.size(); at++) {
                    const u32 count = words[at] >> 16 & 0xFF;
                    if (words[at] == vif::unpackV4_32(count, vif::toBuffer | 4))
                        for (u32 vertex = 2; vertex < count; vertex++)
                            triangles += words[at + 4 * vertex + 4] == 0;
                }
            }
    return triangles;
}

ShownHead::ShownHead(int number, StringRef prefix) {
    Character().Load(String("Skins\\Podium\\Heads\\Generic", dec(number), ".dmk"), prefix, model, poses);
    player.SetPoses(&poses);
    player.SetModel(&model);
}

void ShownHead::Draw(const Matrix& root, f32 nod, f32 turn, f32 tilt) {
    constexpr f32 posesInRadian = 15;
    model.SetRootMatrix(root);
    player.Update(true);
    player.ApplyPose(poses.poseHEDB, posesInRadian * nod);
    player.ApplyPose(poses.poseHEDS, posesInRadian * tilt);
    player.ApplyPose(poses.poseHEDT, posesInRadian * turn);
    Model::DrawSkinned(model, {});
}

PeopleScene::PeopleScene()
    : figures{ShownFigure(castNames[0]), ShownFigure(castNames[1]), ShownFigure(castNames[2]),
              ShownFigure(castNames[3])} {
    gun.SetSkeleton("Skins\\People\\gun\\skeleton.skel");
    gun.Load("Skins\\People\\gun\\gun.skin");
    stream.SetLoop(true);
    stream.Load("Skins\\People\\Show.stream");
    for (size_t i = 0; i < figures.size(); i++)
        stream.AttachModel(castNames[i], figures[i].near);
    stream.AttachModel("gun", gun);
}

void PeopleScene::Frame() {
    constexpr f32 spacing = 1;  // metres: a quarter of the picture
    studio.BeginFrame();
    stream.Update();
    for (size_t i = 0; i < figures.size(); i++) {
        figures[i].near.SetRootMatrix(studio.PlaceAt((f32(i) - 1.5f) * spacing, 0));
        figures[i].Draw(studio.showsFar);
    }
    gun.SetRootMatrix(figures[0].near.matrices[0]);
    Model::DrawSkinnedSwitched(gun, true);
    DrawDriversHead();
    CarScene::ShowFrame();
}

// The loose head rides on the neck, and turns as the body's own head would.
void PeopleScene::DrawDriversHead() {
    using namespace samplegen::people;
    const Matrix &neck = figures[3].near.matrices[Neck + 1], &skull = figures[3].near.matrices[Head + 1];
    const auto angle = [](v4f a, v4f b) { return -std::asin(std::clamp(dot(a, b), -1.0f, 1.0f)); };
    head.Draw(placed(standard::looseHeadInNeck) * neck, angle(skull.r2, neck.r1), angle(skull.r2, neck.r0),
              angle(skull.r1, neck.r0));
}

FacesScene::FacesScene() {
    for (int i = 0; i < samplegen::people::genericFaces; i++) {
        near.push_back(std::make_unique<ShownHead>(i, "hi"));
        far.push_back(std::make_unique<ShownHead>(i, "lo"));
        for (int ahead = 0; ahead < 13 * i; ahead++)  // so that they don't speak in chorus
            near[i]->player.Update(true);
    }
}

void FacesScene::Frame() {
    using namespace samplegen::people;
    constexpr int across = 4;
    constexpr f32 cell = 0.33f, middleOfHead = 0.183f;  // metres
    studio.BeginFrame();
    for (int i = 0; i < genericFaces; i++) {
        const auto sway = [&](f32 rate) {
            return std::sin(f32(picture) * rate * (1 + 0.07f * f32(i * 5 % 12)) + f32(i) * pi);
        };
        const Matrix place =
            studio.PlaceAt((f32(i % across) - 1.5f) * cell, f32(1 - i / across) * cell - middleOfHead);
        (studio.showsFar ? far : near)[i]->Draw(placed({0, 0, -0.06f}) * place, 0.08f * sway(0.023f),
                                                0.5f * sway(0.016f), 0.06f * sway(0.011f));
    }
    CarScene::ShowFrame();
    ++picture;
}

}  // namespace corvanta
