#include "tests/render/turntable_scene.h"

#include <numbers>

#include "core/memory.h"
#include "core/strings.h"
#include "core/trigonometry.h"
#include "core/wad.h"
#include "devices/input_device.h"
#include "devices/polled_device.h"
#include "platform/packets.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/mesh_builder.h"
#include "render/object_packets.h"
#include "render/render_state.h"
#include "render/renderer.h"
#include "render/shader.h"
#include "render/texture.h"
#include "startup.h"
#include "tests/sample_disc.h"

namespace corvanta {

namespace gs = platform::gs;

namespace {

constexpr f32 fullTurn = 2 * std::numbers::pi_v<f32>;

Matrix translation(v4f to) {
    Matrix m;
    m.r3 = {to.x, to.y, to.z, 1};
    return m;
}

Matrix lookingFrom(v4f eye, v4f at) {
    v4f forward = at - eye;
    forward *= 1 / length(forward);
    Matrix m = Matrix::FromDirections(forward, {0, 1, 0, 0});
    m.r3 = {eye.x, eye.y, eye.z, 1};
    return m;
}

}  // namespace

// Squares of two greys around the car, which grow with the distance.
class TurntableScene::Floor : public SceneObject {
public:
    explicit Floor(const TurntableScene& owner) : SceneObject(RL_Landscape, renders), scene(owner) {
        constexpr f32 lines[] = {-900, -300, -100, -40, -20, -10, -6, -3, 0, 3, 6, 10, 20, 40, 100, 300, 900};
        constexpr int squares = std::size(lines) - 1;

        packet.reset(static_cast<u8*>(Memory::AllocAligned(packetSize, 128)));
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
        Renderer::SetBlendMode(128, 0);
        SetObjectTransform(shader, 0, Matrix(), 1, false);
        EmitPacket(shader, packet.get());
    }

    const void* Mesh() const { return packet.get(); }

private:
    static constexpr int packetSize = 65536;
    struct Free {
        void operator()(u8* block) const { Memory::Free(block); }
    };

    const TurntableScene& scene;
    std::unique_ptr<u8, Free> packet;
};

class TurntableScene::DrawnCar : public SceneObject {
public:
    explicit DrawnCar(const TurntableScene& owner) : SceneObject(RL_CarGraphics, renders), scene(owner) {}

    void Render(SceneView* view) override {
        Shader& shader = GetDefaultShader();
        Shader::Use(shader);
        shader.colourPending = 1;  // others may have left another tint
        Renderer::SetBlendMode(128, 0);
        const int loop = scene.loop >= 0 ? scene.loop : view == &scene.below;
        const Matrix turn = scene.TurnIn(*view);
        for (const u32 seeThrough : {0u, LodPart::seeThrough})
            draw(turn, scene.LevelIn(*view), loop, seeThrough);
    }

private:
    // The parts of the whole car that show what is behind them, or the others.
    void draw(const Matrix& turn, int level, int loop, u32 seeThrough) {
        constexpr int litAndTinted = 5;
        Shader& shader = GetDefaultShader();
        for (size_t i = 0; i < scene.car.size(); ++i) {
            const Piece& piece = scene.car[i];
            if (!(scene.pieces >> i & 1) || level >= int(piece.model.levels.size()))
                continue;
            SetObjectTransform(shader, litAndTinted, piece.place * turn, loop, false);
            for (const LodPart& part : piece.model.levels[level]) {
                if ((part.flags & LodPart::seeThrough) != seeThrough)
                    continue;
                Texture::Bind(part.texture);
                for (const LodPacket& packet : part.packets)
                    EmitPacket(shader, packet.data.get());
                for (const ShapeGroup& group : part.groups)
                    for (const LodPacket& packet : group.packets)
                        EmitPacket(shader, packet.data.get());
            }
        }
    }

    const TurntableScene& scene;
};

void TurntableScene::StartEngine() {
    bootedIOP();
    InitInputDevices();
    mountSampleDisc();
    CreateGameSingletons();
    RenderLayers::Init();
}

TurntableScene::TurntableScene() : above("above"), below("below"), sun({0.45f, -0.8f, 0.4f, 0}, 0xE0F0FF) {
    loadCar("cars/aldermor/aldermor", "cars/wheels/wheels");
    LightSet::global.ambient = {0.38f, 0.40f, 0.46f, 1};  // see-through parts fade with the last one
    LightSet::global.AddLight(&sun);

    const int half = Display::height / 2;
    above.viewport.y = 0;
    below.viewport.y = half;
    for (SceneView* view : {&above, &below}) {
        view->viewport.height = half;
        view->viewport.SetAspectScale(2);
        view->camera.SetClipRange(0.1f, 1500);
        layers.AddView(view);
    }
    layers.AddLayer(RL_Landscape);
    layers.AddLayer(RL_CarGraphics);
    floor = std::make_unique<Floor>(*this);
    drawnCar = std::make_unique<DrawnCar>(*this);
    moveCameras();
}

TurntableScene::~TurntableScene() { LightSet::global.Clear(); }

void TurntableScene::loadCar(StringRef name, StringRef wheels) {
    const auto load = [this](StringRef model, v4f place) {
        car.push_back({LodModel::Load(String("carwad:", model), true, true), translation(place)});
    };

    const StringRef body = name.afterLast("/");
    {
        const Wad archive(String(name, ".wad"), "carwad");
        load(body, {});
        Strings lines(String("carwad:", body, ".pos"), true);
        Strings positions = getElement(lines, "positions");
        for (;;) {
            Strings mesh = getElement(positions, "mesh");
            if (mesh.empty())
                break;
            const String part = elementText(mesh, "name");
            load(String(body, ".", part), ParseVector(elementText(mesh, "pos"), {}));
        }
    }

    constexpr struct {
        const char* wheel;
        const char* axle;
    } corners[] = {
        {"fl", "AxelFrontLeft"}, {"fr", "AxelFrontRight"}, {"rr", "AxelRearRight"}, {"rl", "AxelRearLeft"}};
    const Wad archive(String(wheels, ".wad"), "carwad");
    for (const auto& corner : corners) {
        v4f axle;
        car.front().model.GetLocator(StringRef(corner.axle).hash(), axle);
        load(String(wheels.afterLast("/"), ".", corner.wheel), axle);
    }
}

const void* TurntableScene::FloorMesh() const { return floor->Mesh(); }

Matrix TurntableScene::TurnIn(const SceneView& view) const {
    return Matrix::RotationY(turned + (&view == &above ? fullTurn * f32(picture) / picturesPerTurn : 0));
}

int TurntableScene::LevelIn(const SceneView& view) const {
    return level >= 0 ? level : &view == &above && picture / picturesPerTurn % 2;
}

void TurntableScene::moveCameras() {
    constexpr f32 lens = 0.34773904f;
    above.camera.SetLens(lookingFrom(eye, aim), false, lens);

    const f32 round = fullTurn * picture / (2 * picturesPerTurn);
    const v4f place{1.35f * cosf(round), 0.75f, 3.3f * sinf(round), 0};
    const v4f ahead{-1.35f * sinf(round), 0, 3.3f * cosf(round), 0};
    below.camera.SetLens(lookingFrom(place, place * 0.25f + ahead * 0.5f + v4f{0, 0.35f, 0, 0}), false,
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
    writeViews();

    Renderer::WaitDma();
    Renderer::KickDma();
    Renderer::WaitVBlank();
    Display::Present();
    Renderer::Flush();
    ++picture;
}

void TurntableScene::writeViews() {
    Display::BeginFrame(true);
    moveCameras();
    layers.UpdatePass();
    for (SceneView* view : layers.views) {
        RenderState::SetViewport(&view->viewport);
        layers.Render(view);
    }
}

void TurntableScene::Draw() {
    writeViews();
    Renderer::Flush();
    Display::frameBegun = 0;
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
