#include "render/shaders/model_shaders.h"

#include <cmath>
#include <cstring>
#include <functional>
#include <random>

#include "platform/numbers.h"
#include "render/packets/particle_packet.h"
#include "render/packets/strip_mesh.h"
#include "render/scene/light.h"
#include "render/shaders/crowd_shader.h"
#include "render/shaders/raindrop_shader.h"
#include "render/shaders/specular_shader.h"
#include "render/vu/catalogue.h"
#include "tests/support/console.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {
namespace {

constexpr Matrix noLights{{}, {}, {}, {}}, fullAmbient{{}, {}, {}, {1, 1, 1, 1}};

// Each function draws with one program; variant 1 clips.
class ModelShaders : public DrawingTest {
protected:
    static Matrix movedTo(f32 x, f32 y, f32 z) { return {.r3 = {x, y, z, 1}}; }

    // A bar from x = 0 to 8, 2 high: its left end follows bone 0, its right end bone 1, its middle both.
    const Quadword* bar() {
        Quadword* const packet = room(100);
        StripMesh mesh;
        mesh.Clear(packet, 100);
        mesh.Reset(6, true);
        for (const f32 share : {0.0f, 0.5f, 1.0f})
            for (const f32 y : {0.0f, 2.0f}) {
                mesh.AddPosition({8 * share, y, 0, 0});
                mesh.AddBlendPosition({8 * share - 4, y, 0, 0});  // bone 1 stands in the middle
                mesh.AddVertexNormal({0, 0, -1});
                mesh.AddBlendNormal({0, 0, -1});
                mesh.AddPackedColour(0x80808080);
                mesh.AddUV(0, 0);
                mesh.SetBoneWeights(0, 1, 1 - share, share);
            }
        mesh.Build();
        mesh.End();
        return packet;
    }
    void drawSkin(const Matrix& secondBone, int variant, int mode = SkinShader::Deformed,
                  const Matrix& directions = fullAmbient, const Matrix& colours = noLights) {
        SkinShader& shader = GetSkinShader();
        Shader::Use(shader);
        Texture::Bind(mode == SkinShader::Deformed ? plainWhite.get() : map.get());
        const Matrix bones[] = {Matrix(), secondBone};
        shader.WriteObjectHeader(movedTo(0, 0, 32), directions, colours, mode, variant, true);
        shader.SendMatrices(bones, 2);
        EmitPacket(shader, bar());
    }

    // A square around the z axis that faces the eye, whatever its normal says.
    const Quadword* square(f32 z, f32 half, v4f normal, MeshStyle style, u32 colour = 0x80808080) {
        return keep(gridPacket(
            1, 1,
            [&](int x, int y) {
                return MeshCorner{.position = {half * f32(2 * x - 1), half * f32(2 * y - 1), z},
                                  .colour = colour,
                                  .normal = normal};
            },
            style));
    }
    void drawMirror(v4f normal, int variant, const Matrix& place = movedTo(0, 0, 100)) {
        EnvMapShader& shader = GetEnvMapShader();
        Shader::Use(shader);
        Texture::Bind(map.get());
        SetObjectTransform(shader, 0, place, variant, true);
        EmitPacket(shader, square(0, 2, normal, {.textured = true, .normals = true}));
    }

    // A small patch that faces the eye from this direction.
    void drawIntoRoundMap(v4f direction, int variant, int mode = SphericalShader::Unlit) {
        SphericalShader& shader = GetSphericalShader();
        Shader::Use(shader);
        shader.SetObjectTransform(mode, Matrix::FromDirections(direction, {0, 1, 0}), variant);
        EmitPacket(shader, square(100, 2, {0, 0, -1}, {.normals = mode == SphericalShader::Lit}));
    }

    // A floor 4 below the eye, with a vertex for each half metre.
    void drawGlintingFloor(v4f towardsSun, int variant, int mode = SpecularShader::SurfaceNormal) {
        const Quadword* const floor =
            keep(gridPacket(32, 32,
                            [](int x, int z) {
                                return MeshCorner{.position = {f32(x - 16) / 2, -4, 5 + f32(z) / 2}};
                            },
                            {.normals = mode == SpecularShader::VertexNormals}));
        SpecularShader& shader = GetSpecularShader();
        Shader::Use(shader);
        shader.BeginHighlights();
        SendTransform(shader, mode, Matrix(), variant, false);
        shader.SetSurfaceNormal(mode == SpecularShader::SurfaceNormal ? v4f{0, 1, 0} : v4f{});
        shader.SetLightDirection(platform::safeNormalise(towardsSun));
        shader.SetPower(60);
        shader.SetEyePoint({0, 0, 0, 1});
        shader.SetHighlightState();
        shader.EmitPacket(floor);
        shader.SetHighlightColour(0xFF808080);
        shader.EndHighlights();
    }

    void drawBillboard(v4f centre, f32 size, f32 angle, int variant, int mode = 0) {
        Quadword* const packet = room(ParticlePacket::QuadwordsFor(1));
        ParticlePacket particles;
        particles.SetTextureSize(4);
        particles.Begin(packet, ParticlePacket::QuadwordsFor(1));
        particles.AddParticle(centre, {128, 128, 128, 128}, size, angle);
        particles.End();
        Shader& shader = GetBillboardShader();
        Shader::Use(shader);
        Texture::Bind(cells.get());
        SendTransform(shader, mode, Matrix(), variant, false);
        EmitPacket(shader, packet);
    }

    // Figures of 16 x 16 pixels, from pixel (128, 384) to the right and upwards.
    static CrowdBlock stand(int inRow, int rows, u32 seed) {
        return CrowdBlock::Make({inRow, rows, {-8, -8, 16}, {1, 0, 0}, {0, 1, 0}, 1, 0}, seed);
    }
    void drawCrowd(const CrowdBlock& block, int variant, Texture* texture = nullptr) {
        CrowdShader& shader = GetCrowdShader();
        Shader::Use(shader);
        shader.texture = texture ? texture : cells.get();
        shader.BeginDraw();
        SendTransform(shader, 0, Matrix(), 0, false);
        shader.EmitBlock(block, variant);
    }

    void drawDrop(f32 x, f32 y, f32 seed, f32 radius, u8 alpha = 128) {
        RaindropShader& shader = GetRaindropShader();
        Shader::Use(shader);
        EmitGsRegisters({{gs::TEST_1, gs::depthAlways}});
        Texture::Bind(map.get());
        const LensDrop drop = LensDrop::Make(x, y, seed, radius, alpha);
        shader.EmitDrops(2048, 2048, {&drop, 1});
    }

    struct Program {
        const char* name;
        std::function<void(int variant)> draw;
    };
    std::vector<Program> allPrograms() {
        return {
            {"lit model",
             [this](int v) {
                 Shader& shader = GetDefaultShader();
                 Shader::Use(shader);
                 shader.colourPending = 1;
                 SendTransformAndLights(shader, movedTo(-20, 0, 0), fullAmbient, noLights, 5, v, false);
                 EmitPacket(shader, square(32, 2, {0, 0, -1}, {.normals = true}));
             }},
            {"skin", [this](int v) { drawSkin(movedTo(4, 4, 0), v); }},
            {"mirror",
             [this](int v) {
                 drawMirror({0.6f, 0, -0.8f}, v, movedTo(-20, 20, 50));
             }},
            {"highlight",
             [this](int v) {
                 drawGlintingFloor({0, 4, 12}, v);
             }},
            {"round map",
             [this](int v) {
                 drawIntoRoundMap({0.8f, 0, 0.6f}, v);
             }},
            {"billboard",
             [this](int v) {
                 drawBillboard({10, 20, 32}, 2, 1, v);
             }},
            {"crowd",
             [this](int v) {
                 drawCrowd(CrowdBlock::Make({5, 2, {-14, 10, 16}, {1, 0, 0}, {0, 1, 1}}), v);
             }},
            {"drop", [this](int) { drawDrop(0, -220, 0.5f, 10); }},
        };
    }

    const OwnedTexture plainWhite = paintTexture(4, 4, [](int, int) { return white | opaque; });
    const OwnedTexture map = numberedTexture(32), cells = numberedTexture(4, 60);
};

TEST_F(ModelShaders, TwoBonesBendAStrip) {
    // Bone 1 turns upwards by a right angle: the bar's end goes to (2..4, 4), its middle's top to (3, 1).
    drawSkin({.r0 = {0, 1, 0, 0}, .r1 = {-1, 0, 0, 0}, .r3 = {4, 0, 0, 1}}, 0);
    const Shot shot = shoot();
    expectAbout(shot.drawn(), {256, 256 - 32, 256 + 32, 256});
    EXPECT_EQ(shot.at(256 + 24, 256 - 24), white);
    EXPECT_EQ(shot.at(256 + 4, 256 - 8), white);
    EXPECT_EQ(shot.at(256 + 14, 256 - 18), 0u);  // inside the bend
}

TEST_F(ModelShaders, ASkinIsLitAndMirrorsByItsBonesNormals) {
    const Matrix fromTheEye{.r0 = {}, .r1 = {}, .r2 = {-1, 0, 0, 0}, .r3 = {0, 0, 0, 1}};
    const Matrix redLight{.r0 = {1, 0, 0, 0}, .r1 = {}, .r2 = {}, .r3 = {}};
    const Matrix halfTurnedAway{.r0 = {0.5f, 0, -0.866f, 0}, .r2 = {0.866f, 0, 0.5f, 0}, .r3 = {4, 0, 0, 1}};
    drawSkin(halfTurnedAway, 0, SkinShader::Deformed, fromTheEye, redLight);
    const Shot lit = shoot();
    EXPECT_NEAR(lit.at(256, 250), 255, 3);
    EXPECT_NEAR(lit.at(lit.drawn().right, 250), 128, 5);

    drawSkin(movedTo(4, 0, 0), 0, SkinShader::DeformedOverlay);
    EXPECT_EQ(shoot().at(256 + 40, 255), numbered(13, 31));  // the view (0.15, 0, 0.99), mirrored in x
}

TEST_F(ModelShaders, AFigureDrawnTwiceInAFrameHasBothPoses) {
    drawSkin(movedTo(4, 8, 0), 0);
    drawSkin(movedTo(4, -8, 0), 0);
    expectAbout(shoot().drawn(), {256, 256 - 80, 256 + 64, 256 + 64});

    const std::vector<Matrix> tooMany(26);
    EXPECT_NE(printed([&] { EXPECT_FALSE(GetSkinShader().SendMatrices(tooMany.data(), 26)); }), "");
    EXPECT_TRUE(GetSkinShader().SendMatrices(tooMany.data(), 25));
}

TEST_F(ModelShaders, ATiltedMirrorShowsTheTexelOfItsDirection) {
    // The view is (0, 0, 1), so the map is read at 0.5 + (nx nz, nz nz - 0.5).
    const struct {
        const char* name;
        v4f normal;
        int x, y;
    } cases[] = {{"to the right", {0.6f, 0, -0.8f}, 0, 20},
                 {"to the left", {-0.28f, 0, -0.96f}, 24, 29},
                 {"up and right", {0.36f, 0.8f, -0.48f}, 10, 7}};
    for (const auto& c : cases) {
        drawMirror(c.normal, 0);
        EXPECT_EQ(shoot().at(256, 256), numbered(c.x, c.y)) << c.name;
    }
}

TEST_F(ModelShaders, AMirrorCanBeSeenFromAnotherEye) {
    GetEnvMapShader().useEyePosition = true;
    GetEnvMapShader().eyePosition = {-60, 0, 20, 0};  // the view is (0.6, 0, 0.8), mirrored (-0.6, 0, 0.8)
    drawMirror({0, 0, -1}, 0);
    EXPECT_EQ(shoot().at(256, 256), numbered(6, 28));
}

TEST_F(ModelShaders, AReflectionLiesExactlyOnItsPaint) {
    const Matrix slanted =
        Matrix::FromEuler(0.9f, 0.7f, 0.2f) * movedTo(0.3f, 0.1f, 2.2f);  // through the near plane
    const Quadword* const paint = square(0, 2, {0, 0, -1}, {.normals = true}, red | opaque);
    const auto draw = [&](Shader& shader, int mode) {
        Shader::Use(shader);
        SetObjectTransform(shader, mode, slanted, 1, true);
        EmitPacket(shader, paint);
    };
    const auto covered = [&](u64 test) {
        draw(GetDefaultShader(), 3);
        EmitGsRegisters({{gs::ALPHA_1, gs::alpha(2, 2, 2, 2)}, {gs::TEST_1, test}});
        draw(GetEnvMapShader(), 0);
        return shoot();
    };
    EXPECT_TRUE(covered(gs::depthGreaterOrEqual).isBlack());
    draw(GetDefaultShader(), 3);
    const Shot alone = shoot();
    EXPECT_GT(alone.count(red), 10000);
    EXPECT_TRUE(covered(gs::depthGreater) == alone);
}

TEST_F(ModelShaders, TheRoundMapHasTheZenithInItsMiddleAndTheHorizonOnItsRim) {
    // The distance from the middle is 256 x the tangent of half the angle; the patch is 1.15 degrees each
    // way.
    const struct {
        const char* name;
        v4f direction;
        Rectangle patch;
    } cases[] = {{"overhead", {0, 0, 1}, {254, 254, 258, 258}},
                 {"53 degrees from there", {0.8f, 0, 0.6f}, {381, 253, 387, 259}},
                 {"on the horizon", {-1, 0, 0}, {0, 251, 5, 261}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        drawIntoRoundMap(c.direction, 1);
        expectAbout(shoot().drawn(), c.patch);
    }
}

TEST_F(ModelShaders, TheRoundMapCanBeLit) {
    LightSet::global.directionMatrix = {.r0 = {}, .r1 = {}, .r2 = {-1, 0, 0, 0}, .r3 = {0, 0, 0.25f, 1}};
    LightSet::global.colourMatrix = {.r0 = {0.5f, 0, 0, 0}, .r1 = {}, .r2 = {}, .r3 = {}};
    drawIntoRoundMap({0, 0, 1}, 0, SphericalShader::Lit);
    EXPECT_EQ(shoot().at(256, 256), 0x200040u);
}

TEST_F(ModelShaders, TheHighlightIsBrightestWhereTheFloorMirrorsTheSun) {
    for (const int mode : {SpecularShader::VertexNormals, SpecularShader::SurfaceNormal}) {
        drawGlintingFloor({2, 4, 8}, 0, mode);  // at (2, -4, 8)
        const Shot shot = shoot();
        const int brightest = int(std::ranges::max_element(shot.pixels) - shot.pixels.begin());
        EXPECT_NEAR(brightest % side, 320, 2);
        EXPECT_NEAR(brightest / side, 384, 2);
        EXPECT_NEAR(shot.at(320, 384) & 255, 128, 2);
        EXPECT_EQ(shot.at(100, 384), 0u);
    }
    drawGlintingFloor({0, -1, -1}, 0);
    EXPECT_TRUE(shoot().isBlack());
}

TEST_F(ModelShaders, AHighlightDoesntShineThroughWhatStandsBeforeIt) {
    drawPlain(square(4, 3, {}, {}, blue | opaque));
    drawGlintingFloor({2, 4, 8}, 0);
    EXPECT_EQ(shoot().at(320, 384), blue);
    const Quadword* const before = MasterChain::write;
    GetSpecularShader().EndHighlights();
    EXPECT_EQ(MasterChain::write, before);
}

TEST_F(ModelShaders, TheHighlightsParametersAreSentAgainAfterAnotherShader) {
    const Quadword* const floor = keep(gridPacket(1, 1, [](int x, int z) {
        return MeshCorner{.position = {f32(x), -4, 8 + f32(z)}};
    }));
    SpecularShader& shader = GetSpecularShader();
    drawGlintingFloor({0, 4, 8}, 0);
    allPrograms()[0].draw(0);
    shoot();
    Shader::Use(shader);
    shader.BeginHighlights();
    SendTransform(shader, SpecularShader::SurfaceNormal, Matrix(), 0, false);
    shader.SetHighlightState();
    shader.EmitPacketVariant(floor, 1);
    shader.EndHighlights();
    EXPECT_GT(shoot().at(258, 382) & 255, 100u);
}

TEST_F(ModelShaders, ABillboardIsASquareOfPixelsThatTurns) {
    // Half of its side is size x zoom x 1024 / depth pixels.
    const f32 size = 40 * 32 / (1024 * view->viewport.zoom);
    drawBillboard({8, 4, 32}, size, 0, 0);
    const Shot upright = shoot();
    expectAbout(upright.drawn(), {280, 184, 359, 263});
    EXPECT_EQ(upright.at(355, 190), numbered(0, 0, 60));  // the first corner
    EXPECT_EQ(upright.at(355, 260), numbered(3, 0, 60));

    drawBillboard({8, 4, 32}, size, -7 * std::numbers::pi_v<f32> / 4, 0);
    const Shot turned = shoot();
    expectAbout(turned.drawn(), {320 - 56, 224 - 56, 320 + 56, 224 + 56});
    EXPECT_EQ(turned.at(320, 224 - 50), numbered(0, 0, 60));
    EXPECT_EQ(turned.at(355, 190), 0u);
}

TEST_F(ModelShaders, BillboardsThatCantBeDrawnWholeAreDropped) {
    const f32 pixel = 32 / (1024 * view->viewport.zoom);  // at a depth of 32
    const struct {
        const char* name;
        v4f centre;
        f32 size;
        int mode;
        bool isDrawn;
    } cases[] = {{"behind the eye", {0, 0, -32}, 40 * pixel, 0, false},
                 {"at the eye", {0, 0, 0}, 40 * pixel, 0, false},
                 {"before the near plane", {0, 0, 0.9f}, pixel, 0, false},
                 {"behind the far plane", {0, 0, 1100}, 400 * pixel, 0, false},
                 {"inside the guard band", {0, 0, 32}, 1000 * pixel, 0, true},
                 {"beyond the guard band", {0, 0, 32}, 1050 * pixel, 0, false},
                 {"254 pixels where size is limited", {0, 0, 32}, 127 * pixel, 1, true},
                 {"258 pixels where size is limited", {0, 0, 32}, 129 * pixel, 1, false},
                 {"of no size that is a number", {0, 0, 32}, NAN, 0, false}};
    for (const auto& c : cases)
        for (const int variant : {0, 1}) {
            drawBillboard(c.centre, c.size, 0, variant, c.mode);
            EXPECT_EQ(!shoot().isBlack(), c.isDrawn) << c.name;
        }
}

TEST_F(ModelShaders, ACrowdsFiguresShowWholeCellsBySeedAndNumber) {
    const auto cellsOf = [&](int inRow, int rows, u32 seed) {
        drawCrowd(stand(inRow, rows, seed), 0);
        const Shot shot = shoot();
        expectAbout(shot.drawn(), {128, 384 - 16 * rows, 127 + 16 * inRow, 383});
        std::vector<u32> all;
        for (int i = 0; i < inRow * rows; i++) {
            const int x = 128 + i % inRow * 16, y = 368 - i / inRow * 16;
            EXPECT_EQ(shot.at(x + 2, y + 2), shot.at(x + 13, y + 13));
            all.push_back(shot.at(x + 2, y + 2));
        }
        return all;
    };
    const std::vector<u32> crowd = cellsOf(20, 16, 7);
    EXPECT_EQ(cellsOf(16, 20, 7), crowd);
    EXPECT_NE(cellsOf(20, 16, 8), crowd);
    for (int cell = 0; cell < 16; cell++)
        EXPECT_GE(std::ranges::count(crowd, numbered(cell % 4, cell / 4, 60)), 8) << cell;
    for (size_t period = 1; period <= 32; period++) {
        int repeats = 0;
        for (size_t i = period; i < crowd.size(); i++)
            repeats += crowd[i] == crowd[i - period];
        EXPECT_LT(repeats, 40) << period;  // 20 by chance
    }
}

TEST_F(ModelShaders, SpectatorsStandUprightAndFadeByEachViewsAlpha) {
    const OwnedTexture people = paintTexture(
        8, 8, [](int, int y) { return (y % 2 ? blue : red) | opaque; }, sharp);
    CrowdBlock block = stand(1, 1, 0);
    drawCrowd(block, 0, people.get());
    block.corner.x += 2;
    block.alpha = 64;
    drawCrowd(block, 1, people.get());
    const Shot shot = shoot();
    EXPECT_EQ(shot.at(136, 371), red);
    EXPECT_EQ(shot.at(136, 381), blue);
    EXPECT_EQ(shot.at(168, 371), 127u);
}

TEST_F(ModelShaders, ACrowdBlockIsAPacketOfAtMost1024Figures) {
    CrowdBlock* const block =
        new (room(7)) CrowdBlock(CrowdBlock::Make({32, 1, {-8, -8, 32}, {1, 0, 0}, {0, 1, 0}}));
    block->rows = 0x80000001;
    drawCrowd(stand(0, 0, 0), 0);
    EmitPacket(GetCrowdShader(), block);
    expectAbout(shoot().drawn(), {192, 320 - 32 * 8, 192 + 32 * 8 - 1, 319});
}

TEST_F(ModelShaders, ADropShowsItsSurroundingsUpsideDown) {
    drawDrop(72, -56, 0.25f, 40);  // on pixel (328, 200), which is texel (20.5, 12.5)
    const Shot shot = shoot();
    const Rectangle drop = shot.drawn();
    EXPECT_TRUE(drop.left >= 288 && drop.right <= 368 && drop.top >= 160 && drop.bottom <= 240) << drop;
    constexpr u32 tintLoss = 0x0101;  // a drop's colour is 127
    EXPECT_EQ(shot.at(328, 200), numbered(20, 12) - tintLoss);
    EXPECT_EQ(shot.at(328, 180), numbered(20, 17) - tintLoss);
    EXPECT_EQ(shot.at(351, 200), numbered(14, 12) - tintLoss);

    drawDrop(72, -56, 0.25f, 40, 64);
    EXPECT_EQ(shoot().at(328, 200), (numbered(20, 12) - tintLoss) / 2);
}

TEST_F(ModelShaders, ADropsShapeDependsOnItsSeedAlone) {
    const auto area = [&](f32 x, f32 seed) {
        drawDrop(x, 0, seed, 40);
        return side * side - shoot().count(0);
    };
    EXPECT_NEAR(area(0, 0.25f), area(100, 0.25f), 2);
    EXPECT_GT(std::abs(area(0, 0.25f) - area(0, 0.75f)), 20);
    EXPECT_EQ(area(NAN, 0.25f), 0);
}

TEST_F(ModelShaders, TheShadowShaderPassesRegistersOnInAViewWithExactEdges) {
    Shader::Use(GetShadowShader());
    EXPECT_EQ(view->viewport.screenScale.x, 255);
    EmitPacket(GetShadowShader(), square(8, 2, {}, {}));
    show(cells.get());
    EXPECT_EQ(shoot().drawn(), (Rectangle{0, 0, 3, 3}));
}

TEST_F(ModelShaders, ClippingChangesNothingThatNeedsNone) {
    for (const Program& program : allPrograms()) {
        program.draw(0);
        const Shot plain = shoot();
        program.draw(1);
        EXPECT_FALSE(plain.isBlack()) << program.name;
        EXPECT_TRUE(shoot() == plain) << program.name;
    }
}

TEST_F(ModelShaders, ProgramsInTurnLeaveNoTraceInEachOthersPictures) {
    SceneView other("other");
    other.camera.SetAspect(1);
    other.camera.SetTransformAndFov(movedTo(1, 0, -1), 0.9f);
    view->viewport.width = other.viewport.width = other.viewport.x = side / 2;
    const auto enter = [](SceneView& in) {
        Shader::Use(GetDefaultShader());  // sets the scissor, which the drops don't
        RenderState::SetViewport(&in.viewport);
    };
    const auto draw = [](const Program& program) {
        Renderer::SetBlendMode(128, Blend::ByAlpha);
        EmitGsRegisters(
            {{gs::ALPHA_1, gs::alpha(0, 2, 0, 1)}, {gs::TEST_1, gs::depthAlways | gs::keepDepth}});
        program.draw(1);
    };
    const std::vector<Program> programs = allPrograms();
    std::vector<u32> sum(side * side);
    for (SceneView* in : {&*view, &other})
        for (const Program& program : programs) {
            enter(*in);
            draw(program);
            const Shot alone = shoot();
            EXPECT_FALSE(alone.isBlack()) << program.name;
            for (size_t i = 0; i < sum.size(); i++)
                sum[i] = !alone.pixels[i] ? sum[i] : sum[i] ? ~0u : alone.pixels[i];  // ~0: two meet there
        }

    for (SceneView* in : {&*view, &other}) {
        enter(*in);
        for (size_t i = 0; i < programs.size(); i++)
            draw(programs[(in == &other ? 3 * i : 7 - i) % programs.size()]);
    }
    const Shot together = shoot();
    int differences = 0;
    for (size_t i = 0; i < sum.size(); i++)
        differences += sum[i] != ~0u && sum[i] != together.pixels[i];
    EXPECT_EQ(differences, 0);
    RenderState::SetViewport(nullptr);
}

// The sanitizers see what this is for.
TEST_F(ModelShaders, NoChunkLeadsAProgramOutOfTheUnitsMemory) {
    const std::span<const u16> entries[] = {vu::defaultEntries,   vu::lineEntries,     vu::billboardEntries,
                                            vu::sphericalEntries, vu::raindropEntries, vu::skinEntries,
                                            vu::specularEntries,  vu::crowdEntries,    vu::envMapEntries,
                                            vu::shadowEntries};
    EmitGsRegisters({{gs::SCISSOR_1, gs::scissor(0, 7, 0, 7)}});
    Renderer::Flush();
    Renderer::WaitDma();  // from here on this thread draws
    const Console quiet;
    std::mt19937 random(1);
    const auto unit = std::make_unique<platform::Vu1>();
    constexpr u32 extremes[] = {0, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0x7F800000, 0x3F800000};
    for (int program = 0; program < vu::programCount; program++)
        for (const u16 entry : entries[program])
            for (const u32 top : {96u, 1000u, 1023u}) {
                for (Quadword& quadword : unit->memory)
                    for (u32& word : quadword.word)
                        word = random() % 2 ? u32(random()) : extremes[random() % std::size(extremes)];
                const platform::Vu1Program& native = vu::nativeProgram(vu::Program(program));
                unit->top = top;
                unit->in(0).half[1] = unit->memory[0].half[1] = gif::vertexRegisters.list;
                unit->memory[vu::crowdTags].half[1] = unit->memory[vu::crowdTags + 1].half[1] =
                    gif::vertexRegisters.list;
                native.call(*unit, entry);
                native.resume(*unit);
            }
}

TEST_F(ModelShaders, ATexturesLevelStaysInItsLimitsWhateverTheViewsShare) {
    platform::Vu1& unit = platform::testing::vu1();
    unit.memory[vu::textureLevels] = {{4095, 0x80000000, u32(-300), u32(-25)}};
    unit.in(0) = {.half = {gif::registersTag(0), gif::addressAndData}};
    unit.in(2).word[1] = 45;
    vu::nativeProgram(vu::Program::Default).call(unit, 4);
    EXPECT_EQ(gs::levelBias(unit.in(2).half[0]), -300);
}

}  // namespace
}  // namespace corvanta
