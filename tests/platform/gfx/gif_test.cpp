#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <sstream>

#include "platform/display.h"
#include "platform/gfx/gs_registers.h"
#include "tests/support/packets.h"
#include "tests/support/temporary_directory.h"

namespace platform {
namespace {

using testing::gifTag;
using testing::halves;
using testing::RegisterWrite;

using Packet = std::vector<Quadword>;

constexpr u32 packedForm = 0, valuesForm = 1;

Quadword reals(f32 x, f32 y, f32 z) {
    Quadword quadword = {};
    quadword.real[0] = x, quadword.real[1] = y, quadword.real[2] = z;
    return quadword;
}

constexpr u64 oneBits = 0x3F800000, halfBits = 0x3F000000;  // the bits of 1.0 and 0.5

const struct {
    const char* name;
    Packet packet;
    std::vector<std::pair<u32, u64>> writes;
} packets[] = {
    {"pairs of values and registers",
     {halves(gif::registersTag(3), gif::addressAndData), halves(0x5000000051001, gs::TEST_1),
      halves(0x80, gs::TEXA), halves(7, gs::noRegister)},
     {{gs::TEST_1, 0x5000000051001}, {gs::TEXA, 0x80}, {gs::noRegister, 7}}},
    {"an odd count of values",
     {halves(gifTag(1, valuesForm, 3), 0x015), halves(0x1111, 0x2222), halves(0x3333, 0x4444)},
     {{gs::XYZ2, 0x1111}, {gs::RGBAQ, 0x2222}, {gs::PRIM, 0x3333}}},
    {"each packed form",
     {halves(gifTag(1, packedForm, 10), 0x8FE5043210),
      {{0xFFFFF806}},                                      // PRIM
      {{0x101, 0x102, 0x103, 0x104}},                      // RGBAQ with the tag's Q
      reals(1, 0.5f, 0.5f),                                // ST
      {{0x10008, 0, 0, 0}},                                // UV: the words of U and V
      {{0xFFFF0010, 0xFFFF0020, 0xA1234567, 0xFFFF7AB0}},  // XYZF2
      {{0x7F}},                                            // PRIM again: drops the vertex
      {{0x10, 0x20, 0x89ABCDEF, 0x8000}},                  // XYZ2, completes nothing
      halves(0x123, gs::TEXA),                             // a pair
      {{1, 2, 3, 4}},                                      // nothing
      halves(0x1000, 5)},                                  // CLAMP_1 by its number
     {{gs::PRIM, 0x006},
      {gs::RGBAQ, oneBits << 32 | 0x04030201},
      {gs::ST, halfBits << 32 | oneBits},
      {gs::UV, 0x8},
      {gs::XYZF2, 0xAB12345600200010},
      {gs::PRIM, 0x7F},
      {gs::XYZ3, 0x89ABCDEF00200010},
      {gs::TEXA, 0x123},
      {gs::CLAMP_1, 0x1000}}},
    {"a colour takes the Q of the texture coordinate before it",
     {halves(gifTag(2, packedForm, 2), 0x12),
      reals(0, 0, 0.5f),
      {{1, 2, 3, 4}},
      reals(0, 0, 1),
      {{1, 2, 3, 4}}},
     {{gs::ST, 0},
      {gs::RGBAQ, halfBits << 32 | 0x04030201},
      {gs::ST, 0},
      {gs::RGBAQ, oneBits << 32 | 0x04030201}}},
    {"the tag's own PRIM",
     {halves(gifTag(1, packedForm, 1) | u64(1) << 46 | u64(0x5C) << 47, 3), {{5, 6, 0, 0}}},
     {{gs::PRIM, 0x5C}, {gs::UV, 0x60005}}},
    {"empty tags and packets behind each other",
     {halves(gifTag(0, packedForm, 1), 0xE),
      halves(gifTag(0, valuesForm, 1), 0xE),
      halves(gifTag(1, packedForm, 1), 0),
      {{3}}},
     {{gs::PRIM, 3}}},
    {"sixteen registers",
     {halves(gifTag(1, valuesForm, 16), 0x0333333333333333), halves(1, 2), halves(3, 4), halves(5, 6),
      halves(7, 8), halves(9, 10), halves(11, 12), halves(13, 14), halves(15, 5)},
     {{3, 1},
      {3, 2},
      {3, 3},
      {3, 4},
      {3, 5},
      {3, 6},
      {3, 7},
      {3, 8},
      {3, 9},
      {3, 10},
      {3, 11},
      {3, 12},
      {3, 13},
      {3, 14},
      {3, 15},
      {gs::PRIM, 5}}},
};

std::vector<RegisterWrite> expectedWrites(const std::vector<std::pair<u32, u64>>& writes) {
    std::vector<RegisterWrite> expected;
    for (const auto& [number, value] : writes)
        expected.push_back({0, 3, number, value});
    return expected;
}

TEST(GifPackets, BecomeRegisterWrites) {
    testing::gsRegisters();
    for (const auto& c : packets) {
        graphics::sendGif(c.packet.data(), u32(c.packet.size()));
        EXPECT_EQ(testing::gsRegisters(), expectedWrites(c.writes)) << c.name;
    }
}

TEST(GifPackets, MayBeCutAnywhere) {
    testing::gsRegisters();
    for (const auto& c : packets) {
        const u32 size = u32(c.packet.size());
        const std::vector<RegisterWrite> expected = expectedWrites(c.writes);
        for (u32 first = 0; first <= size; first++) {
            for (u32 second = first; second <= size; second++) {
                graphics::sendGif(c.packet.data(), first);
                graphics::sendGif(c.packet.data() + first, second - first);
                graphics::sendGif(c.packet.data() + second, size - second);
                ASSERT_EQ(testing::gsRegisters(), expected)
                    << c.name << ", cut at " << first << ", " << second;
            }
        }
    }
}

TEST(RegisterLog, HasALineForEachWrite) {
    const corvanta::TemporaryDirectory directory;
    const std::string path = directory.path() + "/registers";
    testing::set(settings::Key::GsLog, path.c_str());
    const Packet packet = {halves(gif::registersTag(2), gif::addressAndData), halves(0x51001, gs::TEST_1),
                           halves(7, 0x66)};
    graphics::sendGif(packet.data(), 3);
    display::show({});
    gs::writeRegister(1, gs::XYZ2, 0x123456789ABCDEF0);
    std::fflush(nullptr);

    std::ifstream file(path);
    std::stringstream text;
    text << file.rdbuf();
    EXPECT_EQ(text.str(),
              "0 3 TEST_1 0000000000051001\n"
              "0 3 0x66 0000000000000007\n"
              "1 1 XYZ2 123456789ABCDEF0\n");
}

// A picture of 64 x 64 pixels, drawn through the registers.
class Canvas {
public:
    Canvas() {
        write({{gs::FRAME_1, u64(1) << 16},
               {gs::ZBUF_1, u64(1) << 32 | 100},
               {gs::SCISSOR_1, u64(63) << 48 | u64(63) << 16},
               {gs::TEST_1, 0x30000},
               {gs::PRMODECONT, 1},
               {gs::FOGCOL, 0x8040C0},
               {gs::COLCLAMP, 1},
               {gs::PRIM, 6},
               {gs::RGBAQ, 0},
               {gs::XYZ2, 0},
               {gs::XYZ2, 64 * 16 << 16 | 64 * 16}});
    }

    static void write(const std::vector<std::pair<u32, u64>>& writes) {
        Packet packet = {halves(gif::registersTag(u32(writes.size())), gif::addressAndData)};
        for (const auto& [number, value] : writes)
            packet.push_back(halves(value, number));
        graphics::sendGif(packet.data(), u32(packet.size()));
    }

    std::vector<u32> pixels() const {
        std::vector<u32> picture(64 * 64);
        graphics::readImage(0, 1, gs::CT32, 0, 0, 64, 64, picture.data());
        return picture;
    }
};

struct Corner {
    u32 x, y, colour;  // sixteenths of a pixel
};

constexpr u32 gouraud = 8, fogged = 0x20;

// Corners all over the picture.
std::vector<Corner> corners(u32 count) {
    std::vector<Corner> list;
    u32 random = 12345;
    for (u32 i = 0; i < 3 * count; i++) {
        random = random * 1103515245 + 12345;
        if (i % 3 == 0)
            list.push_back({random >> 8 & 1023, 0, 0});
        else
            (i % 3 == 1 ? list.back().y : list.back().colour) = random >> 8 & (i % 3 == 1 ? 1023 : 0xFFFFFF);
    }
    return list;
}

TEST(Vertices, CompleteThePrimitivesOfTheirType) {
    constexpr u32 count = 200;  // more than the queue has room for
    const std::vector<Corner> all = corners(count);
    const struct {
        const char* name;
        u32 type, single;                // and the type that draws the same primitives one by one
        u32 step;                        // vertices from one primitive to the next
        std::vector<u32> (*parts)(u32);  // vertices of the primitive that the given one completes
    } cases[] = {
        {"points", 0, 0, 1, [](u32 i) { return std::vector<u32>{i}; }},
        {"lines", 1, 1, 2,
         [](u32 i) {
             return std::vector<u32>{i - 1, i};
         }},
        {"line strip", 2, 1, 1,
         [](u32 i) {
             return std::vector<u32>{i - 1, i};
         }},
        {"triangles", 3, 3, 3,
         [](u32 i) {
             return std::vector<u32>{i - 2, i - 1, i};
         }},
        {"triangle strip", 4, 3, 1,
         [](u32 i) {
             return std::vector<u32>{i - 2, i - 1, i};
         }},
        {"triangle fan", 5, 3, 1,
         [](u32 i) {
             return std::vector<u32>{0, i - 1, i};
         }},
        {"sprites", 6, 6, 2,
         [](u32 i) {
             return std::vector<u32>{i - 1, i};
         }},
        {"nothing", 7, 0, 1, nullptr},
    };
    for (const auto& c : cases) {
        const auto completes = [](u32 i) { return i % 7 < 5; };

        const Canvas expected;
        const u32 needed = c.parts ? u32(c.parts(2).size()) : 1;
        for (u32 i = needed - 1; c.parts && i < count; i += c.step) {
            if (!completes(i))
                continue;
            Canvas::write({{gs::PRIM, c.single | gouraud | fogged}});
            for (u32 part : c.parts(i)) {
                const auto& [x, y, colour] = all[part];
                Canvas::write({{gs::RGBAQ, colour}, {gs::XYZF2, u64(colour & 255) << 56 | y << 16 | x}});
            }
        }
        const std::vector<u32> picture = expected.pixels();

        const Canvas canvas;
        Packet packet = {halves(
            gifTag(count, packedForm, 3) | u64(1) << 46 | u64(c.type | gouraud | fogged) << 47, 0x412)};
        for (u32 i = 0; i < count; i++) {
            const auto& [x, y, colour] = all[i];
            packet.push_back(reals(0, 0, 1));
            packet.push_back({{colour & 255, colour >> 8 & 255, colour >> 16 & 255, 0}});
            packet.push_back({{x, y, 0, (colour & 255) << 4 | (completes(i) ? 0 : 0x8000u)}});
        }
        graphics::sendGif(packet.data(), u32(packet.size()));
        EXPECT_TRUE(canvas.pixels() == picture) << c.name;
    }
}

TEST(Vertices, TakeTheLatestColourAndTheContextThatPrimNames) {
    const Canvas canvas;
    Canvas::write({{gs::FRAME_2, u64(1) << 16},
                   {gs::SCISSOR_2, u64(63) << 48 | u64(63) << 16},
                   {gs::XYOFFSET_2, 16 * 16},
                   {gs::TEST_2, 0x30000},
                   {gs::ZBUF_2, u64(1) << 32 | 100}});
    Packet vertex = {
        halves(gifTag(1, packedForm, 3), 0x412), reals(0, 0, 1), {{1, 2, 3, 4}}, {{0, 0, 0, 0x8000}}};
    graphics::sendGif(vertex.data(), 4);
    Canvas::write({{gs::PRIM, 0}, {gs::XYZ2, 20 * 16}, {gs::PRIM, 1 << 9}, {gs::XYZ2, 20 * 16}});
    const std::vector<u32> picture = canvas.pixels();
    EXPECT_EQ(picture[20], 0x04030201u);
    EXPECT_EQ(picture[4], 0x04030201u);
    EXPECT_EQ(std::count(picture.begin(), picture.end(), 0u), 64 * 64 - 2);
}

TEST(DrawState, HoldsTheRegistersOfTheContextThatPrimNames) {
    using enum gs::Register;
    const u32 ofContext[] = {TEX0_1,    TEX1_1,  MIPTBP1_1, MIPTBP2_1, CLAMP_1, XYOFFSET_1,
                             SCISSOR_1, ALPHA_1, TEST_1,    FRAME_1,   ZBUF_1};
    std::vector<std::pair<u32, u64>> writes = {{TEXA, 1}, {FOGCOL, 2}, {COLCLAMP, 3}};
    for (const u32 number : ofContext)
        for (const u32 context : {0u, 1u})
            writes.push_back({number + context, 100 * context + number});
    Canvas::write(writes);
    for (const u32 context : {0u, 1u}) {
        Canvas::write({{PRIM, context << 9}});
        const gs::DrawState& state = gs::drawState();
        const gs::Context& c = state.context;
        const u64 held[] = {c.tex0,    c.tex1,  c.miptbp1, c.miptbp2, c.clamp, c.xyoffset,
                            c.scissor, c.alpha, c.test,    c.frame,   c.zbuf};
        for (size_t i = 0; i < std::size(held); i++)
            EXPECT_EQ(held[i], 100 * context + ofContext[i]) << "register " << ofContext[i];
        EXPECT_EQ(state.texa, 1u);
        EXPECT_EQ(state.fogcol, 2u);
        EXPECT_EQ(state.colclamp, 3u);
    }
}

// The rasteriser prepares anew for each number.
TEST(DrawState, GetsANewNumberOnlyWhenSomethingChanged) {
    const struct {
        const char* name;
        std::vector<std::pair<u32, u64>> writes;
        bool isNew;
    } cases[] = {
        {"a new value", {{gs::ALPHA_1, 0x44}, {gs::PRIM, 0x44}}, true},
        {"the same values", {{gs::ALPHA_1, 0x44}, {gs::PRIM, 0x44}}, false},
        {"another one for a while", {{gs::ALPHA_1, 0x48}, {gs::ALPHA_1, 0x44}}, false},
        {"another type of primitive", {{gs::PRIM, 0x43}}, false},
        {"the context that isn't used", {{gs::ALPHA_2, 0x48}}, false},
        {"the other context", {{gs::PRIM, 0x243}}, true},
    };
    Canvas::write({{gs::ALPHA_1, 1}, {gs::PRIM, 0x8}});
    for (const auto& c : cases) {
        const u32 before = gs::drawState().number;
        Canvas::write(c.writes);
        EXPECT_EQ(gs::drawState().number != before, c.isNew) << c.name;
    }
}

}  // namespace
}  // namespace platform
