#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "platform/gfx/raster/painter.h"
#include "platform/testing.h"
#include "tests/support/drawing_transfer.h"
#include "tests/support/raster_scene.h"

using namespace platform;
using platform::testing::Scene;
using raster::Primitive;

namespace {

constexpr u32 textured = 0x10, texelCoordinates = 0x100;
constexpr u64 linear = 0x60;

// Red tells the column and green the row, in steps of 16.
std::vector<u32> gradient(u32 size) {
    std::vector<u32> texels;
    for (u32 i = 0; i < size * size; i++)
        texels.push_back(0x80000000 | i / size * 16 << 8 | i % size * 16);
    return texels;
}

// One pixel with its texture at (u, v), in sixteenths of a texel.
u32 pixelAt(const Scene& scene, u32 u, u32 v, u32 colour = 0x80808080) {
    gs::Vertex point = Scene::vertex(0, 0, colour);
    point.u = u16(u);
    point.v = u16(v);
    raster::draw(scene.state, Primitive::Point, &point);
    return scene.pixel(0, 0);
}

}  // namespace

TEST(RasterTexture, APictureDrawnPixelForPixelGivesItsTexelsBack) {
    constexpr u32 size = 64;
    std::vector<u32> texels(size * size);
    for (u32 i = 0; i < texels.size(); i++)
        texels[i] = i * 0x9E3779B1;
    for (const u64 filter : {u64(0), linear}) {
        for (const bool perspective : {false, true}) {
            Scene scene;
            scene.setTexture(6, texels.data());
            scene.state.context.tex1 |= filter;
            scene.setPrim(textured | (perspective ? 0 : texelCoordinates));
            gs::Vertex corners[4];
            for (u32 i = 0; i < 4; i++) {
                const u32 x = i % 2 * size, y = i / 2 * size;
                corners[i] = Scene::vertex(i32(x + 100) * 16, i32(y + 50) * 16, 0x80808080);
                corners[i].u = u16(x * 16 + 8);
                corners[i].v = u16(y * 16 + 8);
                corners[i].q = 0.3f;
                corners[i].s = (f32(x) + 0.5f) / size * 0.3f;
                corners[i].t = (f32(y) + 0.5f) / size * 0.3f;
            }
            raster::draw(scene.state, Primitive::Triangle, corners);
            raster::draw(scene.state, Primitive::Triangle, corners + 1);
            EXPECT_EQ(platform::testing::framePixels(0, 8, gs::CT32, {100, 50, size, size}), texels)
                << "filter " << filter << " perspective " << perspective;
        }
    }
}

TEST(RasterTexture, CoordinatesOutsideFollowTheWrapMode) {
    const auto clamp = [](u32 mode, u64 low, u64 high) { return mode | low << 4 | high << 14; };
    const struct {
        const char* name;
        u64 clamp, filter;
        u32 u, red;
    } cases[] = {
        {"repeated", clamp(0, 0, 0), 0, 9 * 16 + 8, 16},
        {"clamped", clamp(1, 0, 0), 0, 9 * 16 + 8, 7 * 16},
        {"clamped to a region from above", clamp(2, 2, 5), 0, 7 * 16, 5 * 16},
        {"clamped to a region from below", clamp(2, 2, 5), 0, 0, 2 * 16},
        {"repeated in a region", clamp(3, 1, 4), 0, 3 * 16, 5 * 16},
        {"between two texels", clamp(0, 0, 0), linear, 3 * 16 + 4, 2 * 16 + 12},
        {"between the last and the first", clamp(0, 0, 0), linear, 0, 7 * 8},
        {"past the clamped edge", clamp(1, 0, 0), linear, 0, 0},
    };
    for (const auto& c : cases) {
        Scene scene;
        scene.setTexture(3, gradient(8).data());
        scene.state.context.tex1 |= c.filter;
        scene.state.context.clamp = c.clamp;
        scene.setPrim(textured | texelCoordinates);
        EXPECT_EQ(pixelAt(scene, c.u, 8) & 0xFF, c.red) << c.name;
    }
}

// A wide floor reads its texture this far from the origin.
TEST(RasterTexture, GoesOnRepeatingFarAway) {
    for (const bool general : {false, true}) {
        raster::laneLimit = general ? raster::Lanes::One : raster::mostLanes();
        Scene scene;
        scene.setTexture(3, gradient(8).data());
        scene.setPrim(textured);
        gs::Vertex point = Scene::vertex(0, 0, 0x80808080);
        point.s = 10000 + 2.5f / 8;
        point.t = -10000 + 5.5f / 8;
        raster::draw(scene.state, Primitive::Point, &point);
        EXPECT_EQ(scene.pixel(0, 0), 0x80005020) << general;
    }
    raster::laneLimit = raster::mostLanes();
}

// Of a large picture that was drawn, only the pages that primitives reach are decoded.
TEST(RasterTexture, APartOfAPictureServesAsWellAsTheWhole) {
    const platform::testing::Rectangle picture = {gs::CT32, 8192, 8, 0, 0, 512, 512};
    const std::vector<u8> texels = platform::testing::randomBytes(picture.bytes(), 1);
    const auto draw = [](u32 seed) {
        std::mt19937 random(seed);
        Scene scene(gs::CT32, 2);
        gs::Context& context = scene.state.context;
        context.tex0 = gs::tex0(8192, 8, gs::CT32, 9, 9, 1);
        context.tex1 = random() % 2 * linear;
        context.clamp = random() % 16 | u64(random()) << 4 | u64(random()) << 34;
        scene.setPrim(textured | random() % 2 * texelCoordinates);
        const u32 u = random() % 12000, v = random() % 12000, reach = random() % 2 ? 200 : 3000;
        gs::Vertex corners[3];
        for (gs::Vertex& corner : corners) {
            corner = Scene::vertex(i32(random() % 2048), i32(random() % 2048), 0x80808080);
            corner.u = u16(u + random() % reach);
            corner.v = u16(v + random() % reach);
            corner.q = 0.2f + f32(random() % 100) / 30;
            corner.s = f32(corner.u) / 8192 * corner.q;
            corner.t = f32(corner.v) / 8192 * corner.q;
        }
        const Primitive primitives[] = {Primitive::Triangle, Primitive::Sprite, Primitive::Line};
        raster::draw(scene.state, primitives[seed % 3], corners);
        return platform::testing::framePixels(0, 2, gs::CT32, {0, 0, 128, 128});
    };
    for (u32 seed = 0; seed < 300; seed++) {
        platform::testing::upload(picture, texels.data());
        const std::vector<u32> whole = draw(seed);
        gs::stampDrawn(picture.block, 4096);
        EXPECT_TRUE(draw(seed) == whole) << seed;
    }
}

TEST(RasterTexture, FunctionsCombineTexelAndColour) {
    const u32 texel = 0x60F04020, colour = 0x50608040;  // A, B, G, R
    const struct {
        const char* name;
        u32 function;
        bool textureAlpha;
        u32 result;
    } cases[] = {
        {"modulate", 0, true, 0x3CB44010},
        {"modulate, colour's alpha", 0, false, 0x50B44010},
        {"decal", 1, true, 0x60F04020},
        {"decal, colour's alpha", 1, false, 0x50F04020},
        {"highlight", 2, true, 0xB0FF9060},
        {"highlight 2", 3, true, 0x60FF9060},
        {"highlight, colour's alpha", 2, false, 0x50FF9060},
    };
    const std::vector<u32> texels(64, texel);
    for (const auto& c : cases) {
        Scene scene;
        scene.setTexture(3, texels.data());
        scene.state.context.tex0 &= ~(u64(7) << 34);
        scene.state.context.tex0 |= u64(c.textureAlpha) << 34 | u64(c.function) << 35;
        scene.setPrim(textured | texelCoordinates);
        EXPECT_EQ(pixelAt(scene, 8, 8, colour), c.result) << c.name;
    }
}

TEST(RasterTexture, LevelsFollowTheDistance) {
    std::vector<u32> texels;  // level n is n x 16 everywhere
    for (u32 level = 0; level < 4; level++)
        texels.insert(texels.end(), 64 >> 2 * level, level * 16);
    const u64 magnifyLinear = 0x20, levels = 3 << 2;
    const auto minify = [](u64 mode) { return mode << 6; };
    const auto bias = [](i32 sixteenths) { return u64(sixteenths & 0xFFF) << 32; };
    const struct {
        const char* name;
        u64 tex1;
        f32 q;
        u32 red;
    } cases[] = {
        {"close", levels | magnifyLinear | minify(5), 2, 0},
        {"first level only", levels | magnifyLinear | minify(1), 0.01f, 0},
        {"nearest level", levels | magnifyLinear | minify(4), 0.3f, 32},
        {"two levels mixed", levels | magnifyLinear | minify(5), 0.5f / 1.4142135f, 24},
        {"beyond the last", levels | magnifyLinear | minify(5), 0.001f, 48},
        {"nearer by bias", levels | magnifyLinear | minify(5) | bias(-16), 0.25f, 16},
        {"fixed", levels | magnifyLinear | minify(4) | bias(33) | 1, 1, 32},
        {"fixed and magnified", levels | magnifyLinear | minify(4) | bias(-33) | 1, 0.01f, 0},
        {"twice as fast", levels | magnifyLinear | minify(4) | u64(1) << 19, 0.5f, 32},
        {"nearest texels", levels | minify(2), 0.25f, 32},
    };
    for (const auto& c : cases) {
        Scene scene;
        scene.setTexture(3, texels.data(), 4);
        scene.state.context.tex1 = c.tex1;
        scene.setPrim(textured);
        gs::Vertex point = Scene::vertex(0, 0, 0x80808080);
        point.q = c.q;
        point.s = point.t = c.q / 2;
        raster::draw(scene.state, Primitive::Point, &point);
        EXPECT_EQ(scene.pixel(0, 0), c.red) << c.name;
    }
}
