#include <gtest/gtest.h>

#include <random>
#include <set>
#include <vector>

#include "platform/gfx/raster/painter.h"
#include "platform/testing.h"

#include "tests/support/raster_scene.h"

using namespace platform;
using platform::testing::Scene;
using raster::Primitive;

namespace {

constexpr u32 blending = 0x40, gouraud = 0x08;

std::set<std::pair<u32, u32>> drawnPixels(const Scene& scene, u32 width, u32 height) {
    std::set<std::pair<u32, u32>> pixels;
    for (u32 y = 0; y < height; y++)
        for (u32 x = 0; x < width; x++)
            if (scene.pixel(x, y) != 0)
                pixels.insert({x, y});
    return pixels;
}

}  // namespace

TEST(Raster, TrianglesOfASquareMeetWithoutGapOrDoublePixel) {
    const i32 side = 100 * 16 + 5;
    for (const i32 offset : {0, 1, 7, 8, 15}) {
        for (const bool falling : {false, true}) {
            Scene scene;
            scene.setPrim(blending);
            scene.setAlpha(0x48);  // Cs x As + Cd
            const i32 low = 30 * 16 + offset, high = low + side;
            const gs::Vertex corners[4] = {
                Scene::vertex(low, low + 3, 0x80404040), Scene::vertex(high, low, 0x80404040),
                Scene::vertex(high, high + 9, 0x80404040), Scene::vertex(low, high, 0x80404040)};
            const int halves[2][2][3] = {{{0, 1, 2}, {2, 3, 0}}, {{0, 1, 3}, {3, 2, 1}}};
            for (const auto& half : halves[falling]) {
                const gs::Vertex triangle[3] = {corners[half[0]], corners[half[1]], corners[half[2]]};
                raster::draw(scene.state, Primitive::Triangle, triangle);
            }
            for (u32 y = 33; y < 130; y++)
                for (u32 x = 31; x < 130; x++)
                    ASSERT_EQ(scene.pixel(x, y), 0x80404040u) << x << ", " << y << " offset " << offset;
            EXPECT_EQ(scene.pixel(29, 60), 0u);
            EXPECT_EQ(scene.pixel(132, 60), 0u);
        }
    }
}

TEST(Raster, PrimitivesCoverTheirPixels) {
    using Pixels = std::set<std::pair<u32, u32>>;
    const auto at = [](i32 x, i32 y) { return Scene::vertex(x, y, 0xFFFFFFFF); };
    const struct {
        const char* name;
        Primitive primitive;
        gs::Vertex vertices[3];
        Pixels pixels;
    } cases[] = {
        {"triangle with its top and left edges",
         Primitive::Triangle,
         {at(16, 16), at(48, 16), at(16, 48)},
         {{1, 1}, {2, 1}, {1, 2}}},
        {"triangle the other way round",
         Primitive::Triangle,
         {at(16, 48), at(48, 16), at(16, 16)},
         {{1, 1}, {2, 1}, {1, 2}}},
        {"triangle between the pixels", Primitive::Triangle, {at(17, 17), at(31, 17), at(17, 31)}, {}},
        {"sprite", Primitive::Sprite, {at(16, 16), at(48, 33)}, {{1, 1}, {2, 1}, {1, 2}, {2, 2}}},
        {"sprite from its lower right corner", Primitive::Sprite, {at(48, 32), at(16, 16)}, {{1, 1}, {2, 1}}},
        {"point at the nearest pixel", Primitive::Point, {at(24, 23)}, {{2, 1}}},
        {"flat line without its last pixel",
         Primitive::Line,
         {at(16, 16), at(64, 48)},
         {{1, 1}, {2, 2}, {3, 2}}},
        {"line to the left", Primitive::Line, {at(64, 16), at(16, 16)}, {{4, 1}, {3, 1}, {2, 1}}},
        {"steep line upwards", Primitive::Line, {at(16, 64), at(32, 16)}, {{1, 4}, {1, 3}, {2, 2}}},
    };
    for (const auto& c : cases) {
        const Scene scene;
        raster::draw(scene.state, c.primitive, c.vertices);
        EXPECT_EQ(drawnPixels(scene, 8, 8), c.pixels) << c.name;
    }
}

TEST(Raster, ScissorBoundsAreInclusiveAndTheBufferWidthLimitsThem) {
    Scene scene;
    scene.state.context.scissor = 3 | u64(5) << 16 | u64(2) << 32 | u64(2) << 48;
    scene.changed();
    scene.rectangle(0, 0, 100, 100, 0xFF);
    EXPECT_EQ(drawnPixels(scene, 8, 8), (std::set<std::pair<u32, u32>>{{3, 2}, {4, 2}, {5, 2}}));

    Scene narrow(gs::CT32, 1);
    narrow.state.context.scissor = u64(2047) << 16 | u64(2047) << 48;
    narrow.changed();
    narrow.rectangle(0, 0, 100, 1, 0xFF);
    EXPECT_EQ(narrow.pixel(63, 0), 0xFFu);
    EXPECT_EQ(narrow.pixel(0, 32), 0u);  // where pixel 64 would go on
}

TEST(Raster, TestsDecideWhatIsWritten) {
    const u32 old = 0x20101010, drawn = 0x40505050, oldDepth = 1000;
    const struct {
        const char* name;
        u64 test;
        u32 alpha, depth;  // of the primitive
        bool colour, alphaWritten, depthWritten;
    } cases[] = {
        {"depth not compared", 0x30000, 0x40, 1, true, true, true},
        {"nearer", 0x50000, 0x40, 1001, true, true, true},
        {"as near", 0x50000, 0x40, 1000, true, true, true},
        {"farther", 0x50000, 0x40, 999, false, false, false},
        {"greater: nearer", 0x70000, 0x40, 1001, true, true, true},
        {"greater: as near", 0x70000, 0x40, 1000, false, false, false},
        {"never", 0x10000, 0x40, 1001, false, false, false},
        {"alpha never, colour only", 0x31001, 0x40, 1, true, true, false},
        {"alpha never, depth only", 0x32001, 0x40, 1, false, false, true},
        {"alpha never, without alpha", 0x33001, 0x40, 1, true, false, false},
        {"alpha above 0 passes", 0x5000D, 0x01, 2000, true, true, true},
        {"alpha above 0 fails", 0x5000D, 0x00, 2000, false, false, false},
        {"alpha below fails, colour only", 0x5000B | 0x400 | 0x1000, 0x3F, 2000, true, true, false},
        {"the same behind", 0x5000B | 0x400 | 0x1000, 0x3F, 999, false, false, false},
        {"alpha equal", 0x30009 | 0x400, 0x40, 1, true, true, true},
        {"alpha not equal", 0x3000F | 0x400, 0x40, 1, false, false, false},
        {"alpha at most", 0x30007 | 0x400, 0x40, 1, true, true, true},
        {"alpha less", 0x30005 | 0x400, 0x40, 1, false, false, false},
        {"stored alpha has bit 7 clear", 0x34000, 0x40, 1, true, true, true},
        {"stored alpha lacks bit 7", 0x3C000, 0x40, 1, false, false, false},
    };
    for (const auto& c : cases) {
        Scene scene(gs::CT32, 1, gs::Z32, old, oldDepth);
        scene.setTest(c.test);
        scene.rectangle(0, 0, 9, 9, (drawn & 0xFFFFFF) | c.alpha << 24, c.depth);
        EXPECT_EQ(scene.pixel(5, 5) & 0xFFFFFF, (c.colour ? drawn : old) & 0xFFFFFF) << c.name;
        EXPECT_EQ(scene.pixel(5, 5) >> 24, c.alphaWritten ? c.alpha : old >> 24) << c.name;
        EXPECT_EQ(scene.depth(5, 5), c.depthWritten ? c.depth : oldDepth) << c.name;
    }
}

TEST(Raster, ColoursAreBlended) {
    const u32 destination = 0x60C80A64, source = 0x40FF3214;  // A, B, G, R
    const struct {
        u64 alpha;
        u32 red, green, blue;
    } cases[] = {
        {0x44, 60, 30, 227},           // (Cs - Cd) x As + Cd
        {0x48, 110, 35, 255},          // Cs x As + Cd
        {0x54, 40, 40, 241},           // (Cs - Cd) x Ad + Cd
        {0x2000000064, 80, 20, 213},   // (Cs - Cd) x FIX + Cd
        {0x8000000068, 120, 60, 255},  // Cs x FIX + Cd
        {0x09, 70, 55, 255},           // Cd x As + Cs
        {0x58, 115, 47, 255},          // Cs x Ad + Cd
        {0x80000000A8, 20, 50, 255},   // Cs x FIX
        {0x0A, 20, 50, 255},           // Cs
        {0x800000006A, 100, 10, 200},  // Cd
        {0x42, 90, 0, 72},             // Cd - Cs x As
    };
    for (const auto& c : cases) {
        Scene scene(gs::CT32, 1, gs::Z32, destination);
        scene.setPrim(blending);
        scene.setAlpha(c.alpha);
        scene.rectangle(0, 0, 9, 9, source);
        EXPECT_EQ(scene.pixel(4, 4), c.red | c.green << 8 | c.blue << 16 | 0x40000000) << std::hex << c.alpha;
    }
}

// Pictures that are drawn into are filled like this: nothing passes the test, and only the colour is written.
TEST(Raster, AFillReplacesAllOrOnlyTheAlpha) {
    for (const u32 alpha : {0x80u, 0u}) {
        Scene scene(gs::CT32, 1, gs::Z32, 0x40302010, 7);
        scene.setPrim(blending);
        scene.setAlpha(0x8000000044);
        scene.setTest(0x31001);
        scene.rectangle(0, 0, 64, 64, 0xC0B0A0 | alpha << 24, 100);
        EXPECT_EQ(scene.pixel(30, 30), alpha ? 0x80C0B0A0 : 0x00302010);
        EXPECT_EQ(scene.depth(30, 30), 7u);
    }
}

TEST(Raster, SumsWrapWithoutColourClamp) {
    Scene scene(gs::CT32, 1, gs::Z32, 0x00F0F0F0);
    scene.state.colclamp = 0;
    scene.setPrim(blending);
    scene.setAlpha(0x48);
    scene.rectangle(0, 0, 9, 9, 0x80202020);
    EXPECT_EQ(scene.pixel(4, 4), 0x80101010u);
}

TEST(Raster, FormatsKeepWhatTheyCan) {
    const u32 colour = 0x80FF8C47;  // A, B, G, R
    const struct {
        u32 format, depthFormat, mask, before, after, depth;
    } cases[] = {
        {gs::CT32, gs::Z32, 0, 0x11223344, colour, 0x12345678},
        {gs::CT32, gs::Z32, 0xFF0000FF, 0x11223344, 0x11FF8C44, 0x12345678},
        {gs::CT24, gs::Z24, 0, 0x11223344, 0x11FF8C47, 0x11FFFFFF},
        {gs::CT16, gs::Z16, 0, 0, 0x8000 | 31 << 10 | 17 << 5 | 8, 0xFFFF},
        {gs::CT16S, gs::Z16S, 0x0000FF00, 0x7FFF, 0x8000 | 31 << 10 | 31 << 5 | 8, 0xFFFF},
        {gs::CT32, gs::Z16S, 0, 0, colour, 0xFFFF},
        {gs::CT16, gs::Z24, 0, 0, 0x8000 | 31 << 10 | 17 << 5 | 8, 0x11FFFFFF},
    };
    for (const auto& c : cases) {
        Scene scene(c.format, 2, c.depthFormat, c.before, 0x11223344);
        scene.setMask(c.mask);
        scene.rectangle(70, 70, 90, 90, colour, 0x12345678);
        EXPECT_EQ(scene.pixel(75, 80), c.after) << std::hex << c.format << " " << c.depthFormat;
        EXPECT_EQ(scene.depth(75, 80), c.depth) << std::hex << c.format << " " << c.depthFormat;
        EXPECT_EQ(scene.pixel(69, 80), c.before);
    }
}

TEST(Raster, DestinationAlphaOf24BitBuffersCountsAs128) {
    Scene scene(gs::CT24, 1, gs::Z32, 0x00646464);
    scene.setPrim(blending);
    scene.setAlpha(0x54);    // (Cs - Cd) x Ad + Cd
    scene.setTest(0x34000);  // stored alpha without bit 7: always true here
    scene.rectangle(0, 0, 9, 9, 0x10203040);
    EXPECT_EQ(scene.pixel(4, 4), 0x00203040u);
}

TEST(Raster, ColoursFogAndDepthChangeEvenlyOverATriangle) {
    Scene scene;
    scene.setPrim(gouraud | 0x20);
    scene.state.fogcol = 0x0000FF;
    gs::Vertex corners[3] = {Scene::vertex(0, 0, 0, 0), Scene::vertex(256 * 16, 0, 0x80FF00, 0xFFFFFF00),
                             Scene::vertex(0, 256 * 16, 0x800000, 0)};
    corners[0].fog = 0;
    corners[1].fog = corners[2].fog = 255;
    scene.changed();
    raster::draw(scene.state, Primitive::Triangle, corners);
    EXPECT_EQ(scene.pixel(0, 0), 0xFFu);
    EXPECT_EQ(scene.pixel(128, 0), 128u | 63 << 8 | 31 << 16);  // half way, half in fog
    EXPECT_EQ(scene.depth(128, 0), 0x7FFFFF80u);
    EXPECT_EQ(scene.depth(255, 0), 0xFEFFFF01u);
    EXPECT_EQ(scene.depth(0, 200), 0u);
}

TEST(Raster, ASpriteHasTheColourDepthAndFogOfItsSecondCorner) {
    Scene scene;
    scene.state.fogcol = 0x800000;
    scene.setPrim(gouraud | 0x20);
    gs::Vertex corners[2] = {Scene::vertex(0, 0, 0xFF0000FF, 1), Scene::vertex(160, 160, 0x40008000, 2)};
    corners[0].fog = 255;
    corners[1].fog = 128;
    raster::draw(scene.state, Primitive::Sprite, corners);
    EXPECT_EQ(scene.pixel(3, 5), 0x40404000u);
    EXPECT_EQ(scene.depth(3, 5), 2u);
}

TEST(Raster, BuffersMayChangeFromOnePrimitiveToTheNext) {
    Scene scene;
    const u32 buffers[] = {0, 384}, depthBuffers[] = {128, 256};  // pages
    const gs::Context first = scene.state.context;
    for (const u32 page : {256u, 384u}) {
        scene.state.context.frame = gs::frame(page, 8, gs::CT32);
        scene.state.context.zbuf = gs::zbufMasked;
        scene.changed();
        scene.rectangle(0, 0, 512, 32, 0);
    }
    scene.state.context = first;
    for (i32 i = 0; i < 4; i++) {
        scene.state.context.frame = gs::frame(buffers[i / 2], 8, gs::CT32);
        scene.state.context.zbuf = gs::zbuf(depthBuffers[i % 2], gs::Z32);
        scene.changed();
        scene.rectangle(i, 0, i + 1, 1, u32(10 + i), u32(20 + i));
    }
    const auto pixels = [](u32 page, u32 format) {
        return platform::testing::framePixels(page * 32, 8, format, {0, 0, 4, 1});
    };
    EXPECT_EQ(pixels(0, gs::CT32), (std::vector<u32>{10, 11, 0, 0}));
    EXPECT_EQ(pixels(384, gs::CT32), (std::vector<u32>{0, 0, 12, 13}));
    EXPECT_EQ(pixels(128, gs::Z32), (std::vector<u32>{20, 0, 22, 0}));
    EXPECT_EQ(pixels(256, gs::Z32), (std::vector<u32>{0, 21, 0, 23}));
}

TEST(Raster, WaitingPrimitivesAreDrawnBeforeTheirMemoryChanges) {
    const Scene scene;
    const u32 place = gs::pixelPlace(gs::CT32, 0, 8, 70, 40) / 2;
    const u64 stampBefore = gs::stamp(place / 256);
    scene.rectangle(64, 32, 80, 48, 0xFF);
    raster::beforeChange(32 * 8, 32);  // the page below
    EXPECT_EQ(gs::memory()[place], 0);
    raster::beforeChange(place / 256, 1);
    EXPECT_EQ(gs::memory()[place], 0xFF);
    EXPECT_NE(gs::stamp(place / 256), stampBefore);
}

namespace {

// Overlapping primitives of all kinds under changing registers. The painter of single pixels gets the
// triangles of a strip one by one.
void drawRandomScene(u32 seed) {
    std::mt19937 random(seed);
    const auto pick = [&](std::initializer_list<u32> values) {
        return values.begin()[random() % values.size()];
    };
    Scene scene(pick({gs::CT32, gs::CT32, gs::CT24, gs::CT16, gs::CT16S}), 5,
                pick({gs::Z32, gs::Z24, gs::Z16S}), 0x60402010, 1u << 15);
    std::vector<u32> texels(64 * 64 * 2);
    const u32 same = pick({0, 0, 0xFFFFFF, 0xFFFFFFFF}), colour = random();  // bits of all texels
    for (u32& texel : texels)
        texel = (random() & ~same) | (colour & same);
    scene.setTexture(6, texels.data(), 7);
    const u64 texture = scene.state.context.tex0;
    constexpr u32 origin = 30000;
    scene.state.context.xyoffset = origin | u64(origin) << 32;
    for (int i = 0; i < 100; i++) {
        scene.state.prim = random() & 0x178;
        scene.state.fogcol = random();
        scene.state.colclamp = random() % 4 != 0;
        scene.state.context.alpha =
            pick({0x44, 0x48, 0x54, 0x09, 0x0A, 0x58, 0x64, 0x68, 0x29, 0x6A, 0xA8, 0xAA, 0x42}) |
            u64(random() & 255) << 32;
        scene.state.context.test = pick({0x30000, 0x50000, 0x50000, 0x70000, 0x31001, 0x33001, 0x5000D,
                                         0x5180B, 0x5280F, 0x53A05, 0x54000, 0x3C000});
        scene.setMask(pick({0u, 0u, 0u, 0xFF000000, 0x00FF00F0}));
        scene.state.context.tex0 = (texture & ~(u64(7) << 34)) | u64(random() % 8) << 34;
        scene.state.context.tex1 = pick({0x60, 0x00, 0x20, 0x160 | 6 << 2, 0x140 | 6 << 2, 0x61,
                                         0xC0 | 6 << 2, 0xA0 | 6 << 2, 0x161 | 6 << 2, 0x80 | 6 << 2}) |
                                   u64(random() % 100) << 32;
        scene.state.context.clamp = random() % 16 | u64(random()) << 4 | u64(random()) << 34;
        const i32 corner = i32(pick({0, 0, 3, 70}));
        scene.state.context.scissor = gs::scissor(corner, 319 - corner, corner, 511 - corner);
        gs::Vertex vertices[24];
        const Primitive primitives[] = {Primitive::Triangle, Primitive::Triangle, Primitive::Triangle,
                                        Primitive::Sprite,   Primitive::Line,     Primitive::Point};
        const Primitive primitive = primitives[random() % 6];
        const u32 reach = pick({100, 100, 400, 1000, 6000, 60000});
        const u32 x = origin - reach / 2 + random() % 4800, y = origin - reach / 2 + random() % 4800;
        for (gs::Vertex& v : vertices) {
            v = Scene::vertex(i32(x + random() % reach), i32(y + random() % reach), random(),
                              random() >> pick({8, 16}));
            v.fog = u8(random());
            v.q = 0.1f + f32(random() % 1000) / 500;
            v.s = (f32(random() % 4000) / 1000 - 2) * v.q;
            v.t = (f32(random() % 4000) / 1000 - 2) * v.q;
            v.u = u16(random() % 4096);
            v.v = u16(random() % 4096);
        }
        const u64 wanted =
            primitive == Primitive::Triangle && reach <= 1000 ? (random() | random()) % (1 << 22) : 1;
        if (primitive == Primitive::Triangle && raster::laneLimit != raster::Lanes::One) {
            raster::drawStrip(scene.state, vertices, wanted);
            continue;
        }
        for (u32 first = 0; wanted >> first; first++)
            if (wanted >> first & 1)
                raster::draw(scene.state, primitive, vertices + first);
    }
    raster::finish();
}

}  // namespace

TEST(Raster, FastRoutinesAndThreadsDontChangeThePicture) {
    std::vector<u8> memory(gs::memorySize);
    for (u32 seed = 0; seed < 60; seed++) {
        platform::testing::drawThreads(1);
        raster::laneLimit = raster::Lanes::One;
        drawRandomScene(seed);
        std::memcpy(memory.data(), gs::memory(), gs::memorySize);
        platform::testing::drawThreads(8);
        for (int lanes = int(raster::Lanes::Four); lanes <= int(raster::mostLanes()); lanes++) {
            raster::laneLimit = raster::Lanes(lanes);
            drawRandomScene(seed);
            ASSERT_EQ(std::memcmp(memory.data(), gs::memory(), gs::memorySize), 0)
                << "scene " << seed << ", painter " << lanes;
        }
    }
}
