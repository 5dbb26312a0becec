#include <gtest/gtest.h>

#include "platform/gfx/gs_state.h"
#include "tests/platform/packets.h"

namespace platform {
namespace {

using testing::gifTag;
using testing::halves;
using testing::RegisterWrite;

using Packet = std::vector<Quadword>;

constexpr u32 packed = 0, values = 1;

Quadword reals(f32 x, f32 y, f32 z) {
    Quadword quadword = {};
    quadword.real[0] = x, quadword.real[1] = y, quadword.real[2] = z;
    return quadword;
}

constexpr u64 one = 0x3F800000, half = 0x3F000000;  // the bits of 1.0 and 0.5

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
     {halves(gifTag(1, values, 3), 0x015), halves(0x1111, 0x2222), halves(0x3333, 0x4444)},
     {{gs::XYZ2, 0x1111}, {gs::RGBAQ, 0x2222}, {gs::PRIM, 0x3333}}},
    {"each packed form",
     {halves(gifTag(1, packed, 10), 0x8FE5043210),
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
      {gs::RGBAQ, one << 32 | 0x04030201},
      {gs::ST, half << 32 | one},
      {gs::UV, 0x8},
      {gs::XYZF2, 0xAB12345600200010},
      {gs::PRIM, 0x7F},
      {gs::XYZ3, 0x89ABCDEF00200010},
      {gs::TEXA, 0x123},
      {gs::CLAMP_1, 0x1000}}},
    {"a colour takes the Q of the texture coordinate before it",
     {halves(gifTag(2, packed, 2), 0x12), reals(0, 0, 0.5f), {{1, 2, 3, 4}}, reals(0, 0, 1), {{1, 2, 3, 4}}},
     {{gs::ST, 0}, {gs::RGBAQ, half << 32 | 0x04030201}, {gs::ST, 0}, {gs::RGBAQ, one << 32 | 0x04030201}}},
    {"the tag's own PRIM",
     {halves(gifTag(1, packed, 1) | u64(1) << 46 | u64(0x5C) << 47, 3), {{5, 6, 0, 0}}},
     {{gs::PRIM, 0x5C}, {gs::UV, 0x60005}}},
    {"empty tags and packets behind each other",
     {halves(gifTag(0, packed, 1), 0xE),
      halves(gifTag(0, values, 1), 0xE),
      halves(gifTag(1, packed, 1), 0),
      {{3}}},
     {{gs::PRIM, 3}}},
    {"sixteen registers",
     {halves(gifTag(1, values, 16), 0x0333333333333333), halves(1, 2), halves(3, 4), halves(5, 6),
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

}  // namespace
}  // namespace platform
