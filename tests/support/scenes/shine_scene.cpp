#include "tests/support/scenes/shine_scene.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "devices/input_device.h"
#include "devices/polled_device.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "render/packets/direct_drawing.h"
#include "render/packets/object_packets.h"
#include "render/scene/visibility.h"
#include "render/shaders/specular_shader.h"

namespace corvanta {

namespace {

constexpr f32 roadHalfWidth = 6, barrierX = 6.5f, barrierHeight = 1;  // metres; the road runs along z
constexpr f32 roadStart = -20, pieceLength = 10;
constexpr int roadPieces = 18;
constexpr f32 fadeFrom = 90, fadeTo = 160;  // metres from the eye

u32 greyTexel(f32 level, f32 alpha = 128) { return u32(level) * 0x010101 | u32(alpha) << 24; }
f32 grain(int x, int y) { return f32(vu::scramble(u32(x), u32(y) * 1021) % 256) / 255; }

u32 asphaltTexel(int x, int y) { return greyTexel(x >= 2 && x < 5 ? 205 : 62 + 14 * grain(x, y)); }
u32 steelTexel(int x, int y) { return greyTexel(x < 2 ? 70 : 140 + 45 * std::sin(f32(y) * 0.589f)); }
u32 glintTexel(int x, int y) { return greyTexel(128, 80 + 48 * grain(y, x)); }

}  // namespace

// Road, barrier and screen, as the landscape keeps and draws its own.
class ShineScene::Roadside : public SceneObject {
public:
    Roadside() : SceneObject(RL_Landscape, renders) {
        AddSet(meadow, nullptr, 1, &Roadside::AddMeadow);
        AddSet(road, asphalt.get(), roadPieces, &Roadside::AddRoadPiece);
        AddSet(barrier, steel.get(), roadPieces, &Roadside::AddBarrierPiece);
        AddSet(casing, nullptr, 1, &Roadside::AddCasing);
        AddSet(screen, lastPicture.get(), 1, &Roadside::AddScreen);
    }

    void Render(SceneView* view) override {
        const QuadRecord sky{
            0, 0, Display::width, Display::height / 2, {0xA06C48, 0xC8E0F0, 0xC8E0F0, 0xA06C48}};
        DrawQuadsInStrips(Display::DrawTarget(), Display::width, Display::height, {&sky, 1}, false, nullptr);
        FlagChunks(*view);
        Shader::Use(GetDefaultShader());
        Renderer::SetBlendMode(128, Blend::ByAlpha);
        LandscapeChunkPass::Plain(0, meadow, packets);
        LandscapeChunkPass::Plain(0, casing, packets);
        LandscapeChunkPass::FrameCopy(0, screen, packets);
        LandscapeChunkPass::Faded(0, road, packets);
        LandscapeChunkPass::FadedMode6(0, barrier, packets);
        if (glints)
            DrawHighlights(view->camera.transform.r3);
    }

    bool glints = true;

private:
    struct Chunk {
        PacketBuffer packet;
        v4f box[8];
    };

    void AddSet(ChunkSet& set, Texture* texture, int count, void (Roadside::*add)(int)) {
        set.texture = texture;
        set.firstChunk[0] = u16(chunks.size());
        for (int i = count - 1; i >= 0; i--)
            (this->*add)(i);
        set.endChunk[0] = u16(chunks.size());
    }

    // The chunk's box reaches from the first corner to the last.
    void AddGrid(int columns, int rows, MeshStyle style, const std::function<MeshCorner(f32, f32)>& at) {
        const auto corner = [&](int column, int row) {
            return at(f32(column) / f32(columns), f32(row) / f32(rows));
        };
        Chunk& chunk = chunks.emplace_back(gridPacket(columns, rows, corner, style));
        BoxCorners(chunk.box, at(0, 0).position, at(1, 1).position);
        packets.push_back(chunk.packet.get());
    }

    void AddMeadow(int) {
        AddGrid(1, 24, {}, [](f32 u, f32 v) {
            const u32 haze = u32(v * 90) * 0x010101;
            return MeshCorner{.position = {u * 2000 - 1000, -0.05f, v * v * v * 1200 - 30},
                              .colour = 0x80285C3C + haze};
        });
    }

    // Highlights are computed at the vertices, which are closer together near the eye.
    void AddRoadPiece(int piece) {
        AddGrid(16, piece < 5 ? 12 : 3, {.textured = true}, [=](f32 u, f32 v) {
            const f32 across = 2 * u - 1;
            return MeshCorner{{across * roadHalfWidth, 0, roadStart + (f32(piece) + v) * pieceLength},
                              1 - std::abs(across),
                              2 * v};
        });
    }

    void AddBarrierPiece(int piece) {
        AddGrid(10, 2, {.textured = true, .normals = true}, [=](f32 u, f32 v) {
            return MeshCorner{{barrierX, v * barrierHeight, roadStart + (f32(piece) + u) * pieceLength},
                              3 * u,
                              v,
                              0x80808080,
                              {-1, 0, 0}};
        });
    }

    void AddCasing(int) {
        AddGrid(1, 1, {}, [](f32 u, f32 v) {
            return MeshCorner{.position = {-14.3f + 7.6f * u, 6.55f * v, 26.1f}, .colour = 0x80242020};
        });
    }

    void AddScreen(int) {
        AddGrid(1, 1, {.textured = true}, [](f32 u, f32 v) {
            return MeshCorner{{-14 + 7 * u, 1 + 5.25f * v, 26}, u, 1 - v};
        });
    }

    void FlagChunks(const SceneView& view) const {
        LandscapePassState& state = LandscapePassState::current;
        state.drawMode = 1;
        for (size_t i = 0; i < chunks.size(); i++) {
            const int verdict = ClassifyBox(view.viewport.planes, chunks[i].box);
            const f32 distance = chunks[i].box[6].z - view.camera.transform.r3.z;
            const f32 fade = std::clamp((fadeTo - distance) / (fadeTo - fadeFrom), 0.0f, 1.0f);
            const u8 level = verdict == culled ? 0 : u8(fade * LandscapePassState::fadeMask);
            state.flags[i] = level && verdict > 0 ? level | LandscapePassState::crossing : level;
        }
    }

    void DrawHighlights(v4f eye) const {
        SpecularShader& shader = GetSpecularShader();
        const auto draw = [&](const ChunkSet& set, SpecularShader::Mode mode, v4f towardsSun) {
            SendTransform(shader, mode, Matrix(), 0, false);
            shader.SetLightDirection(platform::safeNormalise(towardsSun));
            LandscapeChunkPass::Specular(0, set, packets);
        };
        Shader::Use(shader);
        shader.BeginHighlights();
        shader.SetSurfaceNormal({0, 1, 0, 1});
        shader.SetPower(24);
        shader.SetEyePoint(eye);
        shader.SetHighlightTexture(glint.get());
        shader.SetHighlightState();
        draw(road, SpecularShader::SurfaceNormal, {-0.25f, 0.3f, 1});
        draw(barrier, SpecularShader::VertexNormals, {-0.4f, 0, 1});
        shader.SetHighlightColour(0xFF607480);
        shader.EndHighlights();
    }

    const OwnedTexture asphalt = paintTexture(128, 128, asphaltTexel),
                       steel = paintTexture(64, 32, steelTexel);
    const OwnedTexture glint = paintTexture(128, 128, glintTexel), lastPicture = emptyTexture(128, 128, 24);
    std::vector<Chunk> chunks;
    std::vector<const Quadword*> packets;  // of the chunks
    ChunkSet meadow, road, barrier, casing, screen;
};

ShineScene::ShineScene()
    : CarScene("cars/aldermor/aldermor", "cars/wheels/wheels"),
      skyMap(LoadOwnedTexture("cars/EnvMaps/Sky.mip")),
      roadside(std::make_unique<Roadside>()) {
    layers.AddView(&view);
}

ShineScene::~ShineScene() = default;

void ShineScene::MoveCameras() {
    const f32 sway = 2.2f * std::sin(f32(picture) * 0.02f);
    view.camera.SetLens(LookingFrom({sway, 2.1f, -6.2f}, {0, 0.85f, 0}), false, 0.42f);
}

CarScene::Look ShineScene::LookIn(const SceneView&) const {
    constexpr f32 turnPerPicture = std::numbers::pi_v<f32> / 200;
    return {.place = Matrix::RotationY(2 + f32(picture) * turnPerPicture)};
}

void ShineScene::Frame() {
    PolledDevice::PollAll();
    const InputDevice* const pad = InputDevice::Find(StringRef("pad(0/0)").hash());
    roadside->glints = !pad || !(pad->buttons & 1 << buttonCross);
    mirrored = roadside->glints ? skyMap.get() : nullptr;
    ShowViews();
    ++picture;
}

}  // namespace corvanta
