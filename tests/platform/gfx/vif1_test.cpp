#include <gtest/gtest.h>

#include <cstring>
#include <map>

#include "tests/support/packets.h"

namespace platform {
namespace {

using testing::halves;
using testing::PacketMemory;

constexpr u32 one = 0x3F800000;  // the bits of 1.0

// Sends words through a chain of tags, two in each tag and the next ones in `quadwords` quadwords behind it.
bool send(std::vector<u32> words, u32 quadwords = 1000) {
    PacketMemory chain;
    for (size_t at = 0; at < words.size();) {
        words.resize(std::max(words.size(), at + 2), vif::nop);
        const u32 count = std::min(quadwords, u32(words.size() - at + 1) / 4);
        words.resize(std::max(words.size(), at + 2 + 4 * count), vif::nop);
        chain.add(dma::tag(dma::cnt | count, 0, words[at], words[at + 1]));
        at += 2;
        for (u32 i = 0; i < count; i++, at += 4)
            chain.add({{{words[at], words[at + 1], words[at + 2], words[at + 3]}}});
    }
    chain.add(dma::tag(dma::end));
    return graphics::runVif1Chain(chain.address(), nullptr, nullptr);
}

std::vector<u32> numbers(u32 first, u32 count) {
    std::vector<u32> list(count);
    for (u32 i = 0; i < count; i++)
        list[i] = first + i;
    return list;
}

std::vector<u32> operator+(std::vector<u32> a, const std::vector<u32>& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TEST(Unpack, VectorsGoToTheirPlaces) {
    constexpr u32 old = 0xEEEEEEEE;
    const std::vector<u32> rowAndColumn = {vif::strow, 71, 72, 73, 74, vif::stcol, 81, 82, 83, 84};
    const struct {
        const char* name;
        std::vector<u32> words;
        std::map<u32, Quadword> changed;
    } cases[] = {
        {"whole quadwords in a row, over the end of memory",
         std::vector<u32>{vif::stcycl(4, 4), vif::unpackV4_32(3, 1022)} + numbers(1, 12),
         {{1022, {{1, 2, 3, 4}}}, {1023, {{5, 6, 7, 8}}}, {0, {{9, 10, 11, 12}}}}},
        {"every third quadword",
         std::vector<u32>{vif::stcycl(3, 1), vif::unpackV4_32(2, 4)} + numbers(1, 8),
         {{4, {{1, 2, 3, 4}}}, {7, {{5, 6, 7, 8}}}}},
        {"two of four quadwords",
         std::vector<u32>{vif::stcycl(4, 2), vif::unpackV4_8(3, 1022 | vif::unsignedBytes), 0x84838281,
                          0x14131211, 0x24232221},
         {{1022, {{0x81, 0x82, 0x83, 0x84}}},
          {1023, {{0x11, 0x12, 0x13, 0x14}}},
          {2, {{0x21, 0x22, 0x23, 0x24}}}}},
        {"bytes with a sign",
         {vif::stcycl(1, 1), vif::unpackV4_8(1, 9), 0x7F0080FF},
         {{9, {{~0u, u32(-128), 0, 127}}}}},
        {"texture coordinates: z from the row, w from the column",
         rowAndColumn +
             std::vector<u32>{vif::stcycl(3, 1), vif::stmask, 0x90909090, vif::unpackV2_32(2, 6), 1, 2, 3, 4},
         {{6, {{1, 2, 73, 81}}}, {9, {{3, 4, 73, 81}}}}},
        {"positions: w from the column",
         rowAndColumn + std::vector<u32>{vif::stcycl(4, 1), vif::stmask, 0x80808080, vif::unpackV3_32(2, 4)} +
             numbers(1, 6),
         {{4, {{1, 2, 3, 81}}}, {8, {{4, 5, 6, 81}}}}},
        {"each vector of a cycle has its mask and column, the fourth serves all behind it",
         rowAndColumn +
             std::vector<u32>{vif::stcycl(5, 5), vif::stmask, 0xAA5500FF, vif::unpackV3_32(5, 10)} +
             numbers(1, 15),
         {{11, {{4, 5, 6, 0}}},
          {12, {{71, 72, 73, 74}}},
          {13, {{84, 84, 84, 84}}},
          {14, {{84, 84, 84, 84}}}}},
    };
    Quadword(&memory)[1024] = testing::vu1().memory;
    for (const auto& c : cases) {
        for (u32 block : {1000, 0, 1, 2}) {
            SCOPED_TRACE(c.name);
            std::fill_n(&memory[0].word[0], 4096, old);
            EXPECT_TRUE(send(c.words, block));
            for (u32 i = 0; i < 1024; i++) {
                const auto found = c.changed.find(i);
                const Quadword expected =
                    found == c.changed.end() ? Quadword{{old, old, old, old}} : found->second;
                EXPECT_EQ(std::memcmp(&memory[i], &expected, 16), 0)
                    << "quadword " << i << " is " << memory[i].word[0] << " " << memory[i].word[1] << " "
                    << memory[i].word[2] << " " << memory[i].word[3];
            }
        }
    }
}

TEST(Unpack, ACountOf0Is256Vectors) {
    EXPECT_TRUE(send(std::vector<u32>{vif::stcycl(1, 1), vif::unpackV4_32(0, 0)} + numbers(1, 1024) +
                     std::vector<u32>{vif::unpackV4_32(1, 256), 5, 6, 7, 8}));
    EXPECT_EQ(testing::vu1().memory[255].word[3], 1024u);
    EXPECT_EQ(testing::vu1().memory[256].word[0], 5u);
}

// The two layouts of a mesh: floats as they are in memory, or without what all vertices share.
TEST(Unpack, PackedAndPlainMeshesFillTheSameBuffer) {
    constexpr u32 vertices = 18;
    const auto reference = [](bool packed) {
        const auto code = [](u32 unpack, u32 address) {
            return (unpack & 0xFF000000) | vertices << 16 | vif::toBuffer | address;
        };
        std::vector<u32> words = {vif::stcycl(4, 1)};
        words.push_back(code(vif::unpackV4_8(0, 0), 5 | vif::unsignedBytes));
        words = words + numbers(0x80402010, vertices);
        const struct {
            u32 address, mask, given, packedCode;
        } parts[] = {{6, 0x90909090, 2, vif::unpackV2_32(0, 0)},   // texture coordinates
                     {4, 0x80808080, 3, vif::unpackV3_32(0, 0)},   // positions
                     {7, 0x80808080, 3, vif::unpackV3_32(0, 0)}};  // normals
        for (const auto& part : parts) {
            if (packed)
                words = words + std::vector<u32>{vif::stmask, part.mask};
            words.push_back(code(packed ? part.packedCode : vif::unpackV4_32(0, 0), part.address));
            for (u32 i = 0; i < vertices; i++) {
                words = words + numbers(0x40000000 + 1000 * part.address + 10 * i, part.given);
                if (!packed)
                    words.insert(words.end(), 4 - part.given, one);
            }
        }
        return words;
    };
    Quadword(&memory)[1024] = testing::vu1().memory;
    const std::vector<u32> setUp = {
        vif::base(300), vif::offset(350), vif::strow, one, one, one, one, vif::stcol, one, one, one, one};
    std::memset(memory, 0, sizeof(memory));
    EXPECT_TRUE(send(setUp + reference(false)));
    const std::vector<Quadword> plain(memory, memory + 1024);
    EXPECT_EQ(plain[304 + 4 * 17 + 2].word[1], 0x40000000 + 6000 + 171u);
    std::memset(memory, 0, sizeof(memory));
    EXPECT_TRUE(send(setUp + reference(true)));
    EXPECT_EQ(std::memcmp(memory, plain.data(), sizeof(memory)), 0);
}

struct Call {
    u32 entry, top, firstWord;
    bool operator==(const Call&) const = default;
};
std::vector<Call> calls;
constexpr u32 resumed = ~0u;

const Vu1Program program = {4711,
                            [](Vu1& vu, u32 entry) {
                                calls.push_back({entry, vu.top, vu.in(0).word[0]});
                            },
                            [](Vu1& vu) {
                                calls.push_back({resumed, vu.top, vu.in(0).word[0]});
                            }};

std::vector<u32> uploadOf(u32 id, u32 instructions) {
    std::vector<Quadword> packet(1000);
    const u32 quadwords = writeVu1Upload(packet.data(), id, instructions);
    return {packet[0].word + 2, packet[quadwords].word};
}

TEST(VectorUnit, BuffersTakeTurns) {
    registerVu1Program(program);
    const auto chunk = [](u32 word) {
        return std::vector<u32>{vif::unpackV4_32(1, vif::toBuffer), word, 0, 0, 0};
    };
    calls.clear();
    EXPECT_TRUE(send(uploadOf(4711, 300) +
                     std::vector<u32>{vif::stcycl(4, 4), vif::base(200), vif::offset(400)} + chunk(1) +
                     std::vector<u32>{vif::mscal(2)} + chunk(2) + std::vector<u32>{vif::mscnt} + chunk(3) +
                     std::vector<u32>{vif::mscal(0)} + chunk(4) + std::vector<u32>{vif::offset(400)} +
                     chunk(5) + std::vector<u32>{vif::mscnt}));
    EXPECT_EQ(calls, (std::vector<Call>{{2, 200, 1}, {resumed, 600, 2}, {0, 200, 3}, {resumed, 200, 5}}));
    EXPECT_EQ(testing::chainStatistics().programCalls, 4u);
}

TEST(VectorUnit, OnlyASelectedProgramRuns) {
    registerVu1Program(program);
    calls.clear();
    const std::vector<u32> call = {vif::mscal(0), vif::mscnt};
    EXPECT_TRUE(send(uploadOf(815, 1) + call + uploadOf(4711, 1) + call + uploadOf(815, 1) + call));
    EXPECT_EQ(calls.size(), 2u);
}

TEST(VectorUnit, UploadsHaveTheSizeOfTheirMicrocode) {
    const struct {
        u32 instructions, quadwords;
    } cases[] = {{1620, 814}, {868, 437},  {428, 216}, {726, 365},  {128, 65},
                 {1871, 940}, {1051, 529}, {783, 394}, {1028, 517}, {505, 254}};
    std::vector<Quadword> packet(1000);
    for (const auto& c : cases) {
        EXPECT_EQ(writeVu1Upload(packet.data(), 1, c.instructions), c.quadwords);
        EXPECT_EQ(packet[0].word[0], dma::ret | (c.quadwords - 1));
    }
}

TEST(VectorUnit, KicksPacketsFromItsMemory) {
    Vu1& vu = testing::vu1();
    std::memset(vu.memory, 0, sizeof(vu.memory));
    vu.memory[1022] = halves(gif::registersTag(1, false), gif::addressAndData);
    vu.memory[1023] = halves(1, gs::TEXA);
    vu.memory[0] = halves(gif::registersTag(2), gif::addressAndData);
    vu.memory[1] = halves(2, gs::TEXA);
    vu.memory[2] = halves(3, gs::TEXA);
    vu.memory[3] = halves(gif::registersTag(2000), gif::addressAndData);
    testing::gsRegisters();
    vu.kick(1022);
    EXPECT_EQ(testing::gsRegisters(), (std::vector<testing::RegisterWrite>{
                                          {0, 1, gs::TEXA, 1}, {0, 1, gs::TEXA, 2}, {0, 1, gs::TEXA, 3}}));

    vu.kick(3);  // more than there is: the next packet begins anew
    EXPECT_EQ(testing::gsRegisters().size(), 1023u);
    vu.kick(0);
    EXPECT_EQ(testing::gsRegisters().size(), 2u);
}

}  // namespace
}  // namespace platform
