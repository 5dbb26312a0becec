#include "models/cloth_flag.h"

#include <cmath>

#include "models/crowd_flag_manager.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {
namespace {

class Cloth : public DrawingTest {
protected:
    static void settle(ClothFlag& flag) {
        for (int step = 0; step < 200; step++)
            flag.Update();
    }

    // A level pole along x; the manager's cloths hang from it as rectangles.
    static Matrix poleAt(f32 depth) {
        return {.r0 = {0, 0, -1, 0}, .r2 = {1, 0, 0, 0}, .r3 = {0, 0, depth, 1}};
    }
    static OwnedTexture plainCloth() {
        return paintTexture(4, 4, [](int, int) { return white | opaque; });
    }
};

TEST_F(Cloth, StaysFiniteAndWithinItsLinksThroughResetsAndJumps) {
    Matrix pole;
    ClothFlag flag;
    flag.Init(4, 6, 1.6f, 1.2f);
    flag.attachMatrix = &pole;
    flag.diffuse = 4000;
    for (int step = 0; step < 10000; step++) {
        pole = Matrix::FromEuler(f32(step) * 0.07f, f32(step) * 0.02f, 0);
        pole.r3.x = step / 333 % 2 ? 500 : 0;
        if (step % 777 == 0)
            flag.Reset();
        flag.Update();
        for (int c = 0; c < 4; c++)
            for (int r = 1; r < 6; r++) {
                const ClothParticle& particle = flag.Particle(c, r);
                ASSERT_LE(length(particle.position - flag.Particle(c, r - 1).position), 0.2f + 1e-3f) << step;
                ASSERT_EQ(particle.colour, (particle.colour & 255) * 0x010101 | 0x7F000000) << step;
            }
    }
}

TEST_F(Cloth, HangsFromItsPoleWithItsTexture) {
    for (const auto& [columns, rows] : {std::pair(2, 5), {5, 2}, {0, 1}}) {
        SCOPED_TRACE(columns);
        const OwnedTexture texture = paintTexture(
            2, 2, [](int u, int v) { return u   ? blue
                                            : v ? red
                                                : green; }, sharp);
        const Matrix pole = poleAt(4);
        ClothFlag flag;
        flag.Init(columns, rows, f32(std::max(columns, 2)), f32(std::max(rows, 2)) / 2);  // cells of 1 x 0.5
        flag.attachMatrix = &pole;
        flag.poleDirection = {0, 0, -1, 0};
        flag.hoistOffset = -2;
        flag.ambient = 128;
        flag.diffuse = 0;
        const auto draw = [&] {
            Texture::Bind(texture.get());
            SetObjectTransform(GetDefaultShader(), 0, Matrix(), 1, false);
            flag.Draw();
            return shoot();
        };
        EXPECT_TRUE(draw().isBlack());
        settle(flag);
        const Shot shot = draw();
        const Rectangle cloth{384 - 64 * (std::max(columns, 2) - 1), 256, 383,
                              255 + 32 * (std::max(rows, 2) - 1)};
        expectAbout(shot.drawn(), cloth);
        EXPECT_EQ(shot.at(cloth.right - 4, 260), red);
        EXPECT_EQ(shot.at(cloth.left + 4, 260), green);
        EXPECT_EQ(shot.at(cloth.left + 4, cloth.bottom - 4), blue);
    }
}

TEST_F(Cloth, ThreeClothsServeAllFlagsAndMoveInTurn) {
    CrowdFlagManager manager;
    std::vector<FlagHandle*> handles;
    for (int i = 0; i < 4; i++)
        handles.push_back(manager.AddFlag("missing.mip"));
    EXPECT_EQ(handles[3]->flag, handles[0]->flag);
    EXPECT_EQ(handles[2]->flag, &manager.flags[2]);
    manager.Update();
    EXPECT_LT(manager.flags[1].Particle(0, 4).position.y, 0);
    EXPECT_EQ(manager.flags[2].Particle(0, 4).position.y, 0);

    const Matrix pole = poleAt(10);
    *handles[1] = {&pole, handles[1]->flag, 127};
    manager.AddFlag(plainCloth());  // which has no place
    manager.Draw(*view);
    EXPECT_TRUE(shoot().isBlack());
}

TEST_F(Cloth, FarFlagsAreDrawnLarger) {
    CrowdFlagManager manager;
    FlagHandle& handle = *manager.AddFlag(plainCloth());
    handle.flag->ambient = 128;
    settle(*handle.flag);
    handle.brightness = 63.5f;
    view->camera.SetFov(std::atan(0.025f));  // 10,240 pixels for a metre at a depth of 1
    for (const auto& [depth, scale] : {std::pair(120.0f, 2.5f), {220.0f, 3.5f}, {900.0f, 5.5f}}) {
        const Matrix pole = poleAt(depth);
        handle.placement = &pole;
        manager.Draw(*view);
        const Shot shot = shoot();
        const auto pixel = [&](f32 metres) { return std::min(256 + int(metres * 10240 / depth), 511); };
        const f32 hoist = (scale - 1) * 0.5f;
        expectAbout(shot.drawn(),
                    {pixel(hoist + 0.5f * scale), 256, pixel(hoist + 1.3f * scale), pixel(0.96f * scale)});
        EXPECT_EQ(shot.at(shot.drawn().left + 2, 260), 0x7F7F7Fu);
    }
}

}  // namespace
}  // namespace corvanta
