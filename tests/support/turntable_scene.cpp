#include "tests/support/turntable_scene.h"

#include <numbers>

#include "core/maths/trigonometry.h"
#include "devices/input_device.h"
#include "devices/polled_device.h"
#include "platform/packets.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/mesh_builder.h"
#include "render/packets/object_packets.h"
#include "render/renderer.h"
#include "render/shaders/shader.h"

namespace corvanta {

namespace gs = platform::gs;

namespace {

constexpr f32 fullTurn = 2 * std::numbers::pi_v<f32>;

}  // namespace

// Squares of two greys around the car, which grow with the distance.
class TurntableScene::Floor : public SceneObject {
public:
    explicit Floor(const TurntableScene& owner) : SceneObject(RL_Landscape, renders), scene(owner) {
        constexpr f32 lines[] = {-900, -300, -100, -40, -20, -10, -6, -3, 0, 3, 6, 10, 20, 40, 100, 300, 900};
        constexpr int squares = std::size(lines) - 1;

        MeshBuilder mesh;
        mesh.Begin(packet.get(), packetSize);
        mesh.BeginPrimitive(MeshBuilder::TriangleList, false, false, false, false, squares * squares * 6);
        for (int i = 0; i < squares; ++i)
            for (int k = 0; k < squares; ++k) {
                const f32 x0 = lines[i], x1 = lines[i + 1], z0 = lines[k], z1 = lines[k + 1];
                const v4f corners[] = {{x0, 0, z0}, {x0, 0, z1}, {x1, 0, z0},
                                       {x1, 0, z0}, {x0, 0, z1}, {x1, 0, z1}};
                for (const v4f corner : corners) {
                    mesh.AddVertex(corner);
                    mesh.AddTexCoord(0, 0);
                    mesh.AddColour((i + k) % 2 ? 0x80525452 : 0x805C5E5A);
                }
            }
        mesh.EndPrimitive(true, 0);
        mesh.End();
    }

    void Render(SceneView*) override {
        if (!scene.showFloor)
            return;
        Shader& shader = GetDefaultShader();
        Shader::Use(shader);
        Renderer::SetBlendMode(128, Blend::ByAlpha);
        SetObjectTransform(shader, 0, Matrix(), 1, false);
        EmitPacket(shader, packet.get());
    }

    const void* Mesh() const { return packet.get(); }

private:
    static constexpr int packetSize = 65536;

    const TurntableScene& scene;
    const MeshBlock packet = NewMeshBlock(packetSize);
};

TurntableScene::TurntableScene()
    : CarScene("cars/aldermor/aldermor", "cars/wheels/wheels"), above("above"), below("below") {
    const int half = Display::height / 2;
    above.viewport.y = 0;
    below.viewport.y = half;
    for (SceneView* view : {&above, &below}) {
        view->viewport.height = half;
        view->viewport.SetAspectScale(2);
        view->camera.SetClipRange(0.1f, 1500);
        layers.AddView(view);
    }
    floor = std::make_unique<Floor>(*this);
    MoveCameras();
}

TurntableScene::~TurntableScene() = default;

const void* TurntableScene::FloorMesh() const { return floor->Mesh(); }

Matrix TurntableScene::TurnIn(const SceneView& view) const {
    return Matrix::RotationY(turned + (&view == &above ? fullTurn * f32(picture) / picturesPerTurn : 0));
}

int TurntableScene::LevelIn(const SceneView& view) const {
    return level >= 0 ? level : &view == &above && picture / picturesPerTurn % 2;
}

CarScene::Look TurntableScene::LookIn(const SceneView& view) const {
    return {TurnIn(view), LevelIn(view), loop >= 0 ? loop : &view == &below};
}

void TurntableScene::MoveCameras() {
    constexpr f32 lens = 0.34773904f;
    above.camera.SetLens(LookingFrom(eye, aim), false, lens);

    const f32 round = fullTurn * picture / (2 * picturesPerTurn);
    const v4f place{1.35f * cosf(round), 0.75f, 3.3f * sinf(round), 0};
    const v4f ahead{-1.35f * sinf(round), 0, 3.3f * cosf(round), 0};
    below.camera.SetLens(LookingFrom(place, place * 0.25f + ahead * 0.5f + v4f{0, 0.35f, 0, 0}), false,
                         0.55f);
}

void TurntableScene::Frame() {
    PolledDevice::PollAll();
    if (const InputDevice* const pad = InputDevice::Find(StringRef("pad(0/0)").hash())) {
        if (pad->buttons & 1 << buttonLeft)
            turned += 0.03f;
        if (pad->buttons & 1 << buttonRight)
            turned -= 0.03f;
    }
    ShowViews();
    ++picture;
}

void TurntableScene::Draw() {
    WriteViews();
    Renderer::Flush();
}

// Each vertex that completes a triangle is one write to the position register, but for the first two of a
// strip.
int TurntableScene::Triangles(int wanted) {
    const bool withFloor = showFloor;
    showFloor = false;
    level = wanted;
    loop = 0;
    platform::testing::gsRegisters();
    Draw();
    int triangles = 0, corners = 0;
    for (const platform::testing::RegisterWrite& write : platform::testing::gsRegisters()) {
        if (write.path != 1)
            continue;
        if (write.number == gs::PRIM)
            corners = 0;
        if (write.number == gs::XYZF2 || write.number == gs::XYZF3)
            triangles += ++corners > 2 && write.number == gs::XYZF2;
    }
    showFloor = withFloor;
    level = loop = -1;
    return triangles / int(layers.views.size());
}

}  // namespace corvanta
