#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <numbers>
#include <set>
#include <tuple>

#include "core/memory/memory.h"
#include "core/streams/wad.h"
#include "models/lod_model.h"
#include "platform/host_heap.h"
#include "platform/packets.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/renderer.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"
#include "render/textures/texture_pool.h"
#include "render/textures/vram_manager.h"
#include "tests/support/turntable_scene.h"

namespace corvanta {
namespace {

namespace gs = platform::gs;

constexpr int width = 512, height = 512, half = height / 2;  // of the picture; two views share it
constexpr f32 pixelShape = 4 / 3.f;                          // width by height, on the screen
constexpr f32 fullTurn = 2 * std::numbers::pi_v<f32>, sideOn = fullTurn / 4;
constexpr int frontWheel = 5;                 // among the pieces
constexpr int livery[] = {0xC8, 0x0C, 0x14};  // its main colour

// Whether the pixel shows the livery's main colour in light of this strength.
bool isLivery(u32 pixel, f32 light) {
    const auto isNear = [&](int i) {
        return std::abs(f32(pixel >> 8 * i & 0xFF) - f32(livery[i]) * light) < 12;
    };
    return isNear(0) && isNear(1) && isNear(2);
}

class Turntable : public ::testing::Test {
protected:
    Turntable() {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        TurntableScene::StartEngine();
        scene = std::make_unique<TurntableScene>();
    }

    // Draws the scene as it is, as a certain picture would be.
    void draw(int picture = 0) {
        scene->picture = picture;
        scene->Frame();
    }
    std::vector<u32> pixels() {  // of what was drawn last
        Display::Present();
        return platform::testing::frame().pixels;
    }
    std::vector<bool> covered() {  // by something with a depth
        const VramRegion& depth = *Display::DrawTarget().depth;
        std::vector<bool> all;
        for (const u32 pixel :
             platform::testing::framePixels(depth.start / 256, width / 64, gs::Z24, {0, 0, width, height}))
            all.push_back(pixel & 0xFFFFFF);
        return all;
    }

    std::unique_ptr<TurntableScene> scene;
};

TEST_F(Turntable, TheLiveryShinesInTheSunAndIsDarkBehind) {
    scene->showFloor = false;
    scene->turned = sideOn;
    const struct {
        const char* side;
        f32 eye, light;
    } cases[] = {{"towards the sun", -7.6f, 1}, {"away from it", 7.6f, 0.38f}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.side);
        scene->eye.z = c.eye;
        draw();
        const std::vector<bool> car = covered();
        const std::vector<u32> picture = pixels();
        int area = 0, expected = 0, other = 0;
        for (int i = 0; i < half * width; ++i) {
            if (!car[i])
                continue;
            ++area;
            expected += isLivery(picture[i], c.light);
            other += isLivery(picture[i], 1.38f - c.light);
        }
        EXPECT_NEAR(area / f64(half * width), 0.19, 0.02) << "of the view";
        EXPECT_GT(expected, area / 16);
        EXPECT_GT(expected, 2 * other);
    }
}

TEST_F(Turntable, TheWholeCarIsInView) {
    scene->showFloor = false;
    for (int picture = 0; picture < TurntableScene::picturesPerTurn; picture += 20) {
        draw(picture);
        const std::vector<bool> car = covered();
        int cut = 0;
        for (int x = 0; x < width; ++x)
            cut += car[x] || car[(half - 1) * width + x];
        for (int y = 0; y < half; ++y)
            cut += car[y * width] || car[y * width + width - 1];
        EXPECT_EQ(cut, 0) << picture;
    }
}

// From all around, at places where the body is closed: no crack and no missing triangle.
TEST_F(Turntable, NothingShinesThroughTheCar) {
    scene->showFloor = false;
    const struct {
        const char* name;
        v4f place;
        int radius;  // pixels around it that belong to the car
    } cases[] = {{"nose", {0, 0.42f, 1.6f, 1}, 20},
                 {"flanks", {0, 0.35f, 0, 1}, 60},
                 {"engine", {0, 0.5f, -0.8f, 1}, 35}};
    for (const auto& c : cases)
        for (int picture = 0; picture < 2 * TurntableScene::picturesPerTurn; picture += 20) {
            scene->aim =
                c.place * Matrix::RotationY(fullTurn * f32(picture) / TurntableScene::picturesPerTurn);
            scene->eye = scene->aim + v4f{0, 1.2f, -3.5f, 0};
            draw(picture);
            const std::vector<bool> car = covered();
            int holes = 0;
            for (int y = -c.radius; y <= c.radius; ++y)
                for (int x = -c.radius; x <= c.radius; ++x)
                    holes += std::hypot(f32(x) * pixelShape, f32(y)) < f32(c.radius) &&
                             !car[(half / 2 + y) * width + width / 2 + x];
            EXPECT_EQ(holes, 0) << c.name << " in picture " << picture;
        }
}

TEST_F(Turntable, AirIntakesLeadIntoTheDark) {
    const struct {
        const char* name;
        v4f place;
    } cases[] = {{"air box", {0, 0.89f, -0.28f, 0}},
                 {"right pod", {0.5f, 0.38f, 0.4f, 0}},
                 {"left pod", {-0.5f, 0.38f, 0.4f, 0}}};
    constexpr int radius = 8;  // pixels
    scene->loop = 1;           // the eye is above the nose
    for (const auto& c : cases)
        for (const int level : {0, 1}) {
            scene->level = level;
            scene->aim = c.place;
            scene->eye = c.place + v4f{0, 0.2f, 1.5f, 0};
            draw();
            const std::vector<u32> picture = pixels();
            int bright = 0;
            for (int y = half / 2 - radius; y <= half / 2 + radius; ++y)
                for (int x = width / 2 - radius; x <= width / 2 + radius; ++x)
                    bright += (picture[y * width + x] & 0xC0C0C0) != 0;
            EXPECT_EQ(bright, 0) << c.name << ", level " << level;
        }
}

TEST_F(Turntable, TheFloorReachesTheHorizon) {
    scene->pieces = 0;
    for (int picture = 0; picture < 2 * TurntableScene::picturesPerTurn; picture += 100) {
        draw(picture);
        const std::vector<u32> all = pixels();
        const auto isFloor = [&](int x, int y) { return (all[y * width + x] & 0xFF) > 0x50; };
        int horizon = half;
        while (horizon < height && !isFloor(width / 2, horizon))
            ++horizon;
        EXPECT_GT(horizon, half + 30) << picture;
        EXPECT_LT(horizon, half + half / 2) << picture;
        int holes = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                holes += (y < half - 1 || y > horizon + 1) && !isFloor(x, y);
        EXPECT_EQ(holes, 0) << picture;
    }
}

TEST_F(Turntable, WheelsAreRound) {
    scene->showFloor = false;
    scene->pieces = 1 << frontWheel;
    scene->turned = sideOn;
    scene->aim = scene->Car()[frontWheel].place.r3 * Matrix::RotationY(sideOn);
    scene->eye = scene->aim + v4f{0, 0, -3, 0};
    draw();
    const std::vector<bool> wheel = covered();
    int left = width, right = 0, top = half, bottom = 0;
    for (int y = 0; y < half; ++y)
        for (int x = 0; x < width; ++x)
            if (wheel[y * width + x]) {
                left = std::min(left, x);
                right = std::max(right, x + 1);
                top = std::min(top, y);
                bottom = std::max(bottom, y + 1);
            }
    EXPECT_GT(bottom - top, half / 2);
    EXPECT_NEAR(f32(right - left) * pixelShape / f32(bottom - top), 1, 0.02f);
}

TEST_F(Turntable, BothVertexLoopsDrawTheSameWhenNothingIsClipped) {
    for (const int level : {0, 1}) {
        scene->level = level;
        scene->loop = 0;
        draw(30);
        const std::vector<u32> plain = pixels();
        scene->loop = 1;
        draw(30);
        const std::vector<u32> clipping = pixels();
        EXPECT_TRUE(std::equal(plain.begin(), plain.begin() + (half - 1) * width, clipping.begin())) << level;
    }
}

// The frames of two turns, once to get warm and once again.
TEST_F(Turntable, ASteadyFrameAllocatesAndDecodesNothingAndUploadsEachTextureOnce) {
    const auto allocations = [] { return Memory::GetAllocationCount() + platform::hostAllocations; };
    const auto decoded = [] { return platform::testing::textureCounts().decoded; };
    const TextureCache& cache = Renderer::textureManager->Cache();
    std::set<const Texture*> shown;  // the models also hold those of their variants
    for (const CarScene::Piece& piece : scene->Car())
        for (const LodPart& part : piece.model.levels[0])
            shown.insert(part.texture);
    for (const bool warm : {false, true})
        for (int picture = 0; picture < 2 * TurntableScene::picturesPerTurn; picture += 20) {
            const u64 allocationsBefore = allocations();
            const u32 decodedBefore = decoded(), uploadsBefore = cache.Uploads();
            draw(picture);
            EXPECT_EQ(cache.Uploads() - uploadsBefore, shown.size());
            if (!warm)
                continue;
            EXPECT_EQ(allocations() - allocationsBefore, 0u) << picture;
            EXPECT_EQ(decoded() - decodedBefore, 0u) << picture;
        }
    EXPECT_EQ(platform::testing::chainsBrokenOff(), 0u);
    EXPECT_LT(platform::testing::textureCounts().keptBytes, 16u << 20);
}

#ifndef __SANITIZE_ADDRESS__
TEST_F(Turntable, TheProgramIsSmall) {
    for (int picture = 0; picture < 2 * TurntableScene::picturesPerTurn; picture += 20)
        draw(picture);
    std::ifstream status("/proc/self/status");
    int kilobytes = 0;  // resident at most
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmHWM:"))
            kilobytes = std::atoi(&line[6]);
    EXPECT_GT(kilobytes, 0);
    EXPECT_LT(kilobytes, 150 * 1024);
}
#endif

TEST_F(Turntable, LoadingAndReleasingTheCarLeavesNothingBehind) {
    const auto round = [&] {
        scene.reset();
        const auto left = std::tuple(Memory::GetUsedBytes(), Renderer::textureManager->Pool().Count(),
                                     Renderer::textureManager->Cache().QueuedTextures());
        scene = std::make_unique<TurntableScene>();
        draw();
        return left;
    };
    for (int i = 0; i < 3; ++i)  // until blocks that stay have found their places in the heaps
        round();
    const auto before = round();
    EXPECT_EQ(std::get<1>(before), 0u);
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(round(), before) << i;
}

TEST_F(Turntable, ACopyOfTheBodyTakesLessThanATenthOfIt) {
    scene.reset();
    const Wad archive("cars/aldermor/aldermor.wad", "carwad");
    const int empty = Memory::GetUsedBytes();
    const LodModel body = LodModel::Load("carwad:aldermor", true, true);
    const int withBody = Memory::GetUsedBytes();
    const LodModel copy = LodModel::CreateShared(body, {});
    EXPECT_EQ(copy.levels.size(), 2u);
    EXPECT_LT((Memory::GetUsedBytes() - withBody) * 10, withBody - empty);
}

}  // namespace
}  // namespace corvanta
