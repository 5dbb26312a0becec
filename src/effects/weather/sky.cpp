#include "effects/weather/sky.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <span>
#include <utility>

#include "core/maths/trigonometry.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/mesh_builder.h"
#include "render/packets/object_packets.h"
#include "render/scene/scene_view.h"
#include "render/shaders/shader.h"

namespace corvanta {

namespace {

constexpr f32 skyHalfSize = 800;       // metres; its corners stay before the far plane
constexpr f32 skyTurnStep = 0.00003f;  // radians for each view drawn
constexpr u32 skyVertexColour = 0x7F7F7F7F;
constexpr int fullStrength = 128;

constexpr u64 colourOnlyTest = 0x31601;  // every pixel is drawn, and none leaves its depth
constexpr u64 sceneTest = 0x717EB;       // depth is tested, and written where alpha is at least 126

// A face of the box: its middle, and the directions in which the picture's s and t grow.
struct SkyFace {
    v4f middle, s, t;
};
constexpr SkyFace frontAndBack[] = {{{0, 0, 1}, {-1, 0, 0}, {0, -1, 0}}, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}};
constexpr SkyFace rightAndLeft[] = {{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, -1}, {0, 1, 0}}};
constexpr SkyFace topFace[] = {{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};

PacketBuffer buildFaces(std::span<const SkyFace> faces) {
    constexpr size_t quadwords = 64;
    constexpr f32 corners[6][2] = {{0, 0}, {1, 0}, {0, 1}, {1, 0}, {1, 1}, {0, 1}};
    PacketBuffer packet = MakePacketBuffer(quadwords);
    MeshBuilder mesh;
    mesh.Begin(packet.get(), quadwords * sizeof(Quadword));
    mesh.BeginPrimitive(MeshBuilder::TriangleList, false, true, true, false, 12);
    for (const SkyFace& face : faces)
        for (const auto& [s, t] : corners) {
            mesh.AddVertex((face.middle + face.s * (2 * s - 1) + face.t * (2 * t - 1)) * skyHalfSize);
            mesh.AddTexCoord(s, t);
            mesh.AddColour(skyVertexColour);
        }
    mesh.EndPrimitive(true, 0);
    mesh.End();
    return packet;
}

}  // namespace

Sky::Sky()
    : SceneObject(RL_Background, renders | updates),
      facePackets{buildFaces(frontAndBack), buildFaces(rightAndLeft), buildFaces(topFace)} {
    restoreState.Begin();
    restoreState.Set(gs::ALPHA_1, gs::alpha(0, 1, 0, 1));
    restoreState.Set(gs::TEST_1, sceneTest);
    restoreState.End();
    instance = this;
}

Sky::~Sky() {
    if (instance == this)
        instance = nullptr;
}

void Sky::Create(int skyRegion, int weather) {
    std::printf("Creating sky, type %d, region %d\n", weather, skyRegion);
    region = std::clamp(skyRegion, 0, SkyFiles::regions - 1);
    ReadWeather(weather);
}

void Sky::SetWeather(int weather) { requestedWeather = std::clamp(weather, 0, SkyFiles::weathers - 1); }

void Sky::ShowWeather(int weather) {
    if (weather != currentWeather || awaitsPictures || fade < fadeSteps)
        ReadWeather(weather);
}

// Reads the pictures at once. Those that the loader is still reading are dropped.
void Sky::ReadWeather(int weather) {
    SetWeather(weather);
    currentWeather = requestedWeather;
    awaitsPictures = false;
    fade = fadeSteps;
    SkyFiles files;
    for (size_t picture = 0; picture < SkyFiles::pictures; picture++)
        files.Read(region, currentWeather, picture);
    TakePictures(files);
}

void Sky::TakePictures(const SkyFiles& files) {
    fadingOut = std::move(textures);
    for (size_t picture = 0; picture < SkyFiles::pictures; picture++)
        textures[picture] = files.MakeTexture(picture);
}

void Sky::Update(FrameContext*) {
    if (loader.IsBusy())
        return;
    if (std::exchange(awaitsPictures, false)) {
        TakePictures(loader.files);
        fade = 0;
    }
    fade = std::min(fade + 1, fadeSteps);
    if (fade < fadeSteps || requestedWeather == currentWeather)
        return;
    currentWeather = requestedWeather;
    awaitsPictures = true;
    loader.Load(region, currentWeather);
}

void Sky::Render(SceneView* view) {
    angle = std::remainder(angle + skyTurnStep, 2 * pi);
    Camera& camera = view->camera;
    const Matrix own = camera.transform, turned = own * Matrix::RotationY(angle);
    camera.SetTransform({turned.r0, turned.r1, turned.r2});

    Shader::Use(GetDefaultShader());
    SetObjectTransform(GetDefaultShader(), default_mode::plain, Matrix(), Shader::clipping, false);
    const int strength = fade * fullStrength / fadeSteps;
    Draw(textures, strength);
    Draw(fadingOut, fullStrength - strength);

    restoreState.Emit();
    camera.SetTransform(own);
}

// Adds the pictures to what the frame holds.
void Sky::Draw(const TextureSet& set, int strength) const {
    if (strength == 0)
        return;
    EmitGsRegisters({{gs::ALPHA_1, gs::alpha(0, 2, 2, 1, u32(strength))}, {gs::TEST_1, colourOnlyTest}});
    for (size_t picture = 0; picture < SkyFiles::pictures; picture++) {
        if (!set[picture])
            continue;
        Texture::Bind(set[picture].get());
        EmitPacket(GetDefaultShader(), facePackets[picture].get());
    }
}

}  // namespace corvanta
