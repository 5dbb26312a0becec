#include <gtest/gtest.h>

#include <random>

#include "platform/gfx/raster/painter.h"
#include "platform/testing.h"
#include "tests/support/raster_scene.h"

namespace platform {
namespace {

// Copies, blends and triangles between a few small pictures that overlap, and from them into a frame. The
// choices are few, so that compositions come again, also with one thing changed.
class Compositions : public ::testing::Test {
protected:
    struct Picture {
        u32 page, sizeLog2;
    };
    static constexpr Picture frame{0, 7}, sources[] = {{300, 6}, {302, 6}};
    static constexpr Picture targets[] = {{310, 7}, {320, 7}, {314, 6}, {310, 5}};

    static void paint(const Picture& picture, u32 seed) {
        raster::beforeChange(picture.page * 32, 64);
        std::mt19937 random(seed);
        std::generate_n(gs::memory() + picture.page * gs::pageBytes, 2 * gs::pageBytes,
                        [&] { return u8(random()); });
        gs::stampDrawn(picture.page * 32, 64);
    }

    void draw(const Picture& to, const Picture& from, u32 blend, u32 colour, i32 inset,
              bool isSprite = true) {
        const i32 side = 1 << to.sizeLog2;
        gs::Context& context = scene.state.context;
        context.frame = gs::frame(to.page, gs::bufferWidth64(gs::CT32, u32(side)), gs::CT32);
        context.zbuf = gs::zbufMasked;
        context.scissor = gs::scissor(0, side - 1, 0, side - 1);
        context.tex0 = gs::tex0(from.page * 32, gs::bufferWidth64(gs::CT32, 1u << from.sizeLog2), gs::CT32,
                                from.sizeLog2, from.sizeLog2, 0);
        context.alpha = blend == 1 ? gs::blendByAlpha : gs::alpha(0, 2, 1, 1);
        scene.setPrim(gs::textured | gs::byUv | (blend ? gs::blended : 0));
        gs::Vertex corners[] = {testing::Scene::vertex(16 * inset, 0, colour),
                                testing::Scene::vertex(16 * side, 16 * side, colour),
                                testing::Scene::vertex(0, 16 * side, colour)};
        corners[1].u = corners[1].v = u16(16 << from.sizeLog2);
        raster::draw(scene.state, isSprite ? raster::Primitive::Sprite : raster::Primitive::Triangle,
                     corners);
    }

    std::vector<u8> memoryAfter(u32 seed) {
        std::fill_n(gs::memory(), gs::memorySize, 0);
        gs::stampDrawn(0, gs::memorySize / gs::blockBytes);
        paint(sources[0], 0);
        paint(sources[1], 1);
        std::mt19937 random(seed);
        const auto any = [&](const auto& list) { return list[random() % std::size(list)]; };
        constexpr u32 colours[] = {0x80808080, 0x40808080};
        for (int round = 0; round < 12; round++) {
            const Picture target = targets[random() % 2 ? 0 : random() % 4];
            for (u32 layer = 0, layers = random() % 8 ? random() % 3 : 11; layer < layers; layer++) {
                const Picture from = random() % 8 ? any(sources) : any(targets);
                const u32 blend = layer == 0 && random() % 8 ? 0 : 1 + random() % 2, colour = any(colours);
                const i32 inset = random() % 8 ? 0 : 5;
                draw(target, from, blend, colour, inset, random() % 12);
            }
            if (random() % 8 == 0)
                paint(random() % 2 ? sources[0] : target, u32(random()));
            draw(frame, random() % 8 ? target : any(targets), 1, 0x30808080, 0, false);
        }
        raster::finish();
        return {gs::memory(), gs::memory() + gs::memorySize};
    }

    testing::Scene scene;
};

TEST_F(Compositions, GiveThePixelsThatDrawingIntoMemoryGives) {
    for (u32 seed = 0; seed < 40; seed++) {
        raster::laneLimit = raster::Lanes::One;
        const std::vector<u8> plain = memoryAfter(seed);
        raster::laneLimit = raster::mostLanes();
        ASSERT_TRUE(memoryAfter(seed) == plain) << "scene " << seed;
    }
}

TEST_F(Compositions, MoreOfThemThanAreKeptFitIntoOneBatch) {
    const auto sumOfMany = [&] {
        paint(sources[0], 0);
        draw(frame, sources[0], 0, 0, 0);
        for (u32 i = 0; i < 250; i++) {
            draw(targets[3], sources[0], 0, 0x01000001 + i % 2 + (i << 8), 0);
            draw(frame, targets[3], 1, 0xFF808080, i32(i / 2), false);
        }
        return testing::framePixels(0, 2, gs::CT32, {0, 0, 128, 128});
    };
    const std::vector<u32> composed = sumOfMany();
    raster::laneLimit = raster::Lanes::One;
    EXPECT_TRUE(sumOfMany() == composed);
}

TEST_F(Compositions, AreNotDecoded) {
    paint(sources[0], 0);
    for (int round = 0; round < 10; round++) {
        draw(targets[0], sources[0], 0, 0x80808080 + u32(round), 0);
        draw(frame, targets[0], 0, 0x80808080, 0, false);
    }
    EXPECT_EQ(testing::textureCounts().decoded, 1u);
}

}  // namespace
}  // namespace platform
