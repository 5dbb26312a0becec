#include "render/scene/light.h"

#include <gtest/gtest.h>

#include <memory>

namespace corvanta {
namespace {

constexpr Matrix nothing{{}, {}, {}, {}};

class LightTest : public ::testing::Test {
protected:
    LightTest() {
        set.Clear();
        set.Update();
    }

    // How much the first three lights add to a surface, and the colour that they give it.
    v4f Amounts(v4f normal) const {
        return normal.x * set.directionMatrix.r0 + normal.y * set.directionMatrix.r1 +
               normal.z * set.directionMatrix.r2;
    }
    v4f Colour(v4f normal) const { return Amounts(normal) * set.colourMatrix; }

    LightSet& set = LightSet::global;
};

TEST_F(LightTest, ShineOnSurfacesThatFaceThem) {
    Light down({0, -1, 0, 0}, 0x0000FF), right({1, 0, 0, 0}, 0x00FF00);
    set.AddLight(&down);
    set.AddLight(&right);
    EXPECT_EQ(Amounts({0, 1, 0, 0}), (v4f{1, 0, 0, 0}));
    EXPECT_EQ(Amounts({-0.5f, 0.25f, 8, 0}), (v4f{0.25f, 0.5f, 0, 0}));
    EXPECT_EQ(Colour({0, 1, 0, 0}), (v4f{1, 0, 0, 0}));
    EXPECT_EQ(Colour({-1, 0, 0, 0}), (v4f{0, 1, 0, 0}));

    down.SetDirection({0, 0, 1, 0});
    EXPECT_EQ(Amounts({0, 0, -1, 0}), (v4f{1, 0, 0, 0}));
    right.SetColour(0xFF0000);
    EXPECT_EQ(Colour({-1, 0, 0, 0}), (v4f{0, 0, 1, 0}));
}

TEST_F(LightTest, AreAtMostThreeAndEachCountsOnce) {
    std::unique_ptr<Light> lights[4];
    for (auto& light : lights) {
        light = std::make_unique<Light>(v4f{0, 0, -1, 0}, 0);
        light->SetColourVector({2, 0.5f, 1, 0});
        set.AddLight(light.get());
        set.AddLight(light.get());
    }
    set.AddLight(nullptr);
    EXPECT_EQ(Amounts({0, 0, 1, 0}), (v4f{1, 1, 1, 0}));
    EXPECT_EQ(lights[2]->colour, (v4f{1, 0.5f, 1, 0}));
    EXPECT_EQ(lights[3]->colour, (v4f{2, 0.5f, 1, 0}));

    lights[1].reset();
    EXPECT_EQ(Amounts({0, 0, 1, 0}), (v4f{1, 1, 0, 0}));
    set.AddLight(lights[3].get());
    EXPECT_EQ(Colour({0, 0, 1, 0}), (v4f{3, 1.5f, 3, 0}));
}

TEST_F(LightTest, BringTheAmbientLightWithThem) {
    set.ambient = {0.25f, 0.5f, 0.75f, 1};
    set.Update();
    EXPECT_EQ(set.directionMatrix, nothing);

    Light light({0, -1, 0, 0}, 0xFFFFFF);
    set.AddLight(&light);
    EXPECT_EQ(set.directionMatrix.r3, (v4f{0.25f, 0.5f, 0.75f, 1}));
    EXPECT_EQ(set.colourMatrix.r3, v4f{});

    const Matrix before = set.directionMatrix;
    set.Clear();
    EXPECT_EQ(set.directionMatrix, before);
    EXPECT_EQ(set.ambient, (v4f{1, 1, 1, 1}));
    set.Update();
    EXPECT_EQ(set.directionMatrix, nothing);
    EXPECT_EQ(set.colourMatrix, nothing);
}

TEST_F(LightTest, OfAnotherSetChangeOnlyTheGlobalOne) {
    Light light({0, -1, 0, 0}, 0xFFFFFF);
    LightSet other;
    other.AddLight(&light);
    const Matrix before = other.directionMatrix;
    light.SetDirection({1, 0, 0, 0});
    EXPECT_EQ(other.directionMatrix, before);
    EXPECT_EQ(set.directionMatrix, nothing);
    other.Update();
    EXPECT_EQ(other.directionMatrix.r0.x, -1);
}

}  // namespace
}  // namespace corvanta
