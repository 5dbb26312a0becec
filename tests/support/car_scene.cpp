#include "tests/support/car_scene.h"

#include "core/streams/wad.h"
#include "core/text/strings.h"
#include "render/display.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/renderer.h"
#include "render/shaders/model_shaders.h"
#include "render/textures/texture.h"
#include "startup.h"
#include "tests/support/sample_disc.h"

namespace corvanta {

class CarScene::DrawnCar : public SceneObject {
public:
    explicit DrawnCar(const CarScene& owner) : SceneObject(RL_CarGraphics, renders), scene(owner) {}

    void Render(SceneView* view) override {
        Shader& shader = GetDefaultShader();
        Shader::Use(shader);
        shader.colourPending = 1;  // others may have left another tint
        Renderer::SetBlendMode(128, Blend::ByAlpha);
        const Look look = scene.LookIn(*view);
        scene.DrawCar(look, Pass::Solid);
        scene.DrawCar(look, Pass::SeeThrough);
        if (!scene.mirrored)
            return;
        Shader::Use(GetEnvMapShader());
        Texture::Bind(scene.mirrored);
        SetBlendModeVu(128, Blend::Added);
        scene.DrawCar(look, Pass::Reflection);
    }

private:
    const CarScene& scene;
};

void CarScene::StartEngine() {
    bootedIOP();
    InitInputDevices();
    mountSampleDisc();
    CreateGameSingletons();
    RenderLayers::Init();
}

CarScene::CarScene(StringRef carName, StringRef wheelsName) : sun({0.45f, -0.8f, 0.4f, 0}, 0xE0F0FF) {
    LoadBody(carName);
    LoadWheels(wheelsName);
    LightSet::global.ambient = {0.38f, 0.40f, 0.46f, 1};  // see-through parts fade with the last component
    LightSet::global.AddLight(&sun);
    layers.AddLayer(RL_Landscape);
    layers.AddLayer(RL_CarGraphics);
    drawnCar = std::make_unique<DrawnCar>(*this);
}

CarScene::~CarScene() { LightSet::global.Clear(); }

void CarScene::Load(StringRef model, v4f place) {
    Matrix matrix;
    matrix.r3 = {place.x, place.y, place.z, 1};
    car.push_back({LodModel::Load(String("carwad:", model), true, true), matrix, {}});
}

void CarScene::LoadBody(StringRef name) {
    const StringRef body = name.afterLast("/");
    const Wad archive(String(name, ".wad"), "carwad");
    Load(body, {});
    Strings lines(String("carwad:", body, ".pos"), true);
    Strings positions = getElement(lines, "positions");
    for (;;) {
        Strings mesh = getElement(positions, "mesh");
        if (mesh.empty())
            return;
        const String part = elementText(mesh, "name");
        Load(String(body, ".", part), ParseVector(elementText(mesh, "pos"), {}));
    }
}

void CarScene::LoadWheels(StringRef name) {
    constexpr struct {
        const char* wheel;
        const char* axle;
    } corners[] = {
        {"fl", "AxelFrontLeft"}, {"fr", "AxelFrontRight"}, {"rr", "AxelRearRight"}, {"rl", "AxelRearLeft"}};
    const Wad archive(String(name, ".wad"), "carwad");
    for (const auto& corner : corners) {
        v4f axle;
        car.front().model.GetLocator(StringRef(corner.axle).hash(), axle);
        Load(String(name.afterLast("/"), ".", corner.wheel), axle);
    }
}

// Draws the parts of the whole car that belong to the pass.
void CarScene::DrawCar(const Look& look, Pass pass) const {
    const bool reflects = pass == Pass::Reflection;
    Shader& shader = reflects ? GetEnvMapShader() : GetDefaultShader();
    const Matrix* sent = nullptr;
    const auto emit = [&](const Matrix& place, const std::vector<LodPacket>& packets) {
        if (sent != &place)
            SetObjectTransform(shader, reflects ? default_mode::plain : default_mode::litTinted,
                               place * look.place, look.loop, reflects);
        sent = &place;
        for (const LodPacket& packet : packets)
            EmitPacket(shader, packet.data.get());
    };
    for (size_t i = 0; i < car.size(); ++i) {
        const Piece& piece = car[i];
        if (!(pieces >> i & 1) || look.level >= int(piece.model.levels.size()))
            continue;
        for (const LodPart& part : piece.model.levels[look.level]) {
            const bool isSeeThrough = part.flags & LodPart::seeThrough;
            if (isSeeThrough != (pass == Pass::SeeThrough) ||
                (reflects && !(part.flags & LodPart::reflective)))
                continue;
            if (!reflects)
                Texture::Bind(part.texture);
            emit(piece.place, part.packets);
            for (const ShapeGroup& group : part.groups)
                emit(group.shape->hasOwnMatrix ? piece.shapes[group.shape->matrixIndex] : piece.place,
                     group.packets);
        }
    }
}

void CarScene::WriteViews() {
    Display::BeginFrame(true);
    MoveCameras();
    layers.UpdatePass();
    for (SceneView* view : layers.views) {
        RenderState::SetViewport(&view->viewport);
        layers.Render(view);
    }
}

void CarScene::ShowViews() {
    WriteViews();
    ShowFrame();
}

void CarScene::ShowFrame() {
    Renderer::WaitDma();
    Renderer::KickDma();
    Renderer::WaitVBlank();
    Display::Present();
    Renderer::Flush();
}

Matrix CarScene::LookingFrom(v4f eye, v4f at) {
    v4f forward = at - eye;
    forward *= 1 / length(forward);
    Matrix m = Matrix::FromDirections(forward, {0, 1, 0, 0});
    m.r3 = {eye.x, eye.y, eye.z, 1};
    return m;
}

}  // namespace corvanta
