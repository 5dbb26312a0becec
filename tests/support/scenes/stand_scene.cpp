#include "tests/support/scenes/stand_scene.h"

#include <algorithm>
#include <cmath>

#include "devices/polled_device.h"
#include "effects/particles/particle_system_desc.h"
#include "platform/gs_values.h"
#include "render/display.h"
#include "render/packets/direct_drawing.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/packets/particle_packet.h"
#include "render/packets/render_state.h"
#include "render/shaders/crowd_shader.h"
#include "render/shaders/raindrop_shader.h"
#include "tests/support/car_scene.h"

namespace corvanta {

namespace {

constexpr u32 zenith = 0xB86830, horizon = 0xF8E8D8;
constexpr f32 poleLength = 13;  // metres; large flags far away move as slowly as real ones
constexpr int puffs = 70, puffTexels = 64;
constexpr u32 lensDrops = 40;

f32 chance(u32 number, u32 use) { return f32(vu::scramble(use, number) % 4096) / 4096; }

u32 shaded(u32 colour, f32 light) {
    const auto channel = [=](int shift) { return u32(f32(colour >> shift & 255) * light) << shift; };
    return channel(0) | channel(8) | channel(16);
}

// Head and shoulders in a cell of 32 x 32 texels.
u32 spectatorTexel(int x, int y) {
    constexpr u32 shirts[] = {0x2828C8, 0xE8E8E8, 0xA05020, 0x30C0E8, 0x407830, 0x383030, 0x2070E8, 0xD0A070};
    constexpr u32 skins[] = {0xA8C4EC, 0x80A4D8, 0x5078A8, 0x385070},
                  hairs[] = {0x182028, 0x305078, 0x70B0D0, 0x3030C0};
    const u32 cell = u32(x / 32 + y / 32 * 4);
    const f32 across = f32(x % 32) - 15.5f, down = f32(y % 32) - 1 - 4 * chance(cell, 1);
    const f32 aside = across + 4 * chance(cell, 2) - 2;
    const f32 inHead = 1 - std::hypot(aside / 6, (down - 6) / 5.6f);
    const f32 inBody = 1 - std::hypot(across * across / 180, std::max(21 - down, 0.0f) / 10);
    const u32 alpha = y % 32 == 31 ? 0 : u32(128 * std::clamp(6 * std::max(inHead, inBody), 0.0f, 1.0f));
    const u32 head = down < 4 ? hairs[cell / 3 % 4] : skins[cell * 5 / 3 % 4];
    const u32 colour = inHead > inBody ? shaded(head, 0.9f - aside / 60)
                                       : shaded(shirts[cell % 8], 0.95f - across / 90 - down / 70);
    return colour | alpha << 24;
}

u32 puffTexel(int x, int y) {
    const f32 across = f32(x) / 31.5f - 1, down = f32(y) / 31.5f - 1;
    const f32 lumps = 0.8f + 0.2f * std::sin(7 * across + 2 * std::sin(5 * down)) * std::cos(6 * down);
    const f32 inside = std::max(1 - across * across - down * down, 0.0f);
    return shaded(0xFFFFFF, lumps) | u32(128 * inside * inside * lumps) << 24;
}

u32 flagTexel(size_t flag, int x, int y) {
    const u32 designs[] = {(x / 8 + y / 11) % 2 ? 0xFFFFFFu : 0x202020u,
                           x < 21   ? 0x40A020u
                           : x < 43 ? 0xFFFFFFu
                                    : 0x2020E0u,
                           std::abs(x - 24) < 5 || std::abs(y - 32) < 6 ? 0x20D8FFu : 0xB05010u};
    return designs[flag] | 0x80000000;
}

void drawUntextured(const PacketBuffer& mesh, const Matrix& place) {
    SetObjectTransform(GetDefaultShader(), 0, place, 1, false);
    EmitPacket(GetDefaultShader(), mesh.get());
}

}  // namespace

OwnedTexture StandScene::PaintCrowd() { return paintTexture(128, 128, spectatorTexel, {.wrap = 0}); }
OwnedTexture StandScene::PaintPuff() { return paintTexture(puffTexels, puffTexels, puffTexel, {.wrap = 0}); }

StandScene::StandScene()
    : people(PaintCrowd()),
      puff(PaintPuff()),
      frameCopy(emptyTexture(32, 32, 24)),
      pole(gridPacket(1, 1,
                      [](int x, int y) {
                          return MeshCorner{.position = {0.2f * f32(x) - 0.1f, poleLength * f32(y), 0},
                                            .colour = 0x80303840};
                      })),
      terrace(gridPacket(
          1, 1,
          [](int x, int y) {
              return MeshCorner{.position = {24 * f32(x) - 12, 8 * f32(y) - 8.3f, 20}, .colour = 0x80383434};
          })),
      smoke(MakePacketBuffer(ParticlePacket::QuadwordsFor(puffs))) {
    for (size_t i = 0; i < flags.size(); i++) {
        ClothFlag& cloth = flags[i].cloth;
        flags[i].texture =
            paintTexture(64, 64, [i](int x, int y) { return flagTexel(i, x, y); }, {.wrap = 0});
        cloth.Init(6, 9, 4.2f, 5.4f);
        cloth.attachMatrix = &flags[i].pole;
        cloth.poleDirection = {0, 1, 0, 0};
        cloth.hoistOffset = poleLength - 5 * cloth.cellWidth;
        cloth.ambient = 72;
        cloth.diffuse = 60;
    }
}

void StandScene::DrawFlags() {
    for (size_t i = 0; i < flags.size(); i++) {
        Flag& flag = flags[i];
        const f32 phase = f32(picture) * 0.13f + f32(i) * 0.7f;
        flag.pole = Matrix::FromEuler(0.3f * std::cos(phase), 0, 0.3f * std::sin(phase));
        flag.pole.r3 = {-17.5f + 5.5f * f32(i), -1.2f - 3 * f32(i % 2), 50 - 3 * f32(i % 2), 1};
        flag.cloth.Update();
        drawUntextured(pole, flag.pole);
        Texture::Bind(flag.texture.get());
        SetObjectTransform(GetDefaultShader(), 0, Matrix(), 1, false);
        flag.cloth.Draw();
    }
}

void StandScene::DrawCrowd() {
    constexpr CrowdBlock::Rows rows{.figuresInRow = 44,
                                    .rows = 17,
                                    .corner = {-13.5f, -4.3f, 10},
                                    .figureStep = {0.58f, 0, 0},
                                    .rowStep = {0.23f, 0.215f, 0.55f},
                                    .height = 0.8f};
    drawUntextured(terrace, Matrix());
    CrowdShader& shader = GetCrowdShader();
    Shader::Use(shader);
    shader.texture = people.get();
    shader.BeginDraw();
    shader.EmitBlock(CrowdBlock::Make(rows, 1), 1);
}

// Each puff lives for twice as many pictures as there are puffs; the oldest is drawn first.
void StandScene::DrawSmoke() {
    ParticlePacket particles;
    particles.SetTextureSize(puffTexels);
    smokeLoan.Reclaim();
    particles.Begin(smoke.get(), ParticlePacket::QuadwordsFor(puffs));
    for (int i = puffs - 1; i >= 0; i--) {
        const u32 number = u32(picture / 2 - i);
        const f32 age = (f32(i) + f32(picture % 2) / 2) / puffs, spread = chance(number, 3) - 0.5f;
        const v4f place{8 + 5 * age * age + 5 * age * spread, 13 * age - 1, 40, 1};
        const f32 grey = 50 + 60 * age + 20 * chance(number, 4);
        particles.AddParticle(place, {grey, grey, grey, 90 * (1 - age)}, 0.7f + 2 * age,
                              40 * spread + 4 * age * spread);
    }
    particles.End();

    ParticleSystemDesc look;
    look.texture = puff.get();
    Shader::Use(GetBillboardShader());
    look.Apply();
    SendTransform(GetBillboardShader(), 0, Matrix(), 1, false);
    EmitPacket(GetBillboardShader(), smoke.get());
    smokeLoan.Lend();
}

void StandScene::DrawDrops() {
    LensDrop drops[lensDrops];
    for (u32 i = 0; i < lensDrops; i++) {
        const f32 size = chance(i, 5), fallen = f32(picture - firstWetPicture) * 0.15f * size;
        drops[i] = LensDrop::Make(480 * chance(i, 6) - 240, 480 * chance(i, 7) - 240 + fallen, chance(i, 8),
                                  5 + 11 * size * size, 100);
    }
    RaindropShader& shader = GetRaindropShader();
    Shader::Use(shader);
    EmitGsRegisters({{gs::TEST_1, gs::depthAlways}, {gs::ALPHA_1, gs::blendByAlpha}});
    TextureManager::CopyFrameToTexture(frameCopy.get());
    Texture::Bind(frameCopy.get());
    shader.EmitDrops(view.viewport.screenOffset.x, view.viewport.screenOffset.y, drops);
}

void StandScene::Frame() {
    PolledDevice::PollAll();
    Display::BeginFrame(true);
    Shader::Use(GetDefaultShader());
    RenderState::SetViewport(&view.viewport);
    const QuadRecord sky{0, 0, Display::width, Display::height / 2 + 16, {zenith, horizon, horizon, zenith}};
    DrawQuadsInStrips(Display::DrawTarget(), Display::width, Display::height, {&sky, 1}, false, nullptr);
    Renderer::SetBlendMode(128, Blend::ByAlpha);
    DrawFlags();
    DrawCrowd();
    DrawSmoke();
    if (picture >= firstWetPicture)
        DrawDrops();
    CarScene::ShowFrame();
    ++picture;
}

}  // namespace corvanta
