#include <gtest/gtest.h>

#include <span>

#include "tests/support/packets.h"

namespace platform {
namespace {

using testing::Marks;
using testing::PacketMemory;

struct Tag {
    u32 place;  // quadword
    u32 kind;   // with the count of quadwords
    u32 to;     // quadword that it names
    u32 mark;   // reported when the tag is reached
};

// Each tag reports its mark, so the marks show the path that the chain took.
TEST(Chain, TagsLeadFromOneToTheNext) {
    const struct {
        const char* name;
        std::vector<Tag> tags;
        std::vector<u32> marks;
    } cases[] = {
        {"data behind tags are skipped", {{0, dma::cnt | 2, 9, 1}, {3, dma::end | 1, 9, 2}}, {1, 2}},
        {"next goes on elsewhere",
         {{0, dma::next | 1, 7, 1}, {2, dma::end, 0, 2}, {7, dma::end, 0, 3}},
         {1, 3}},
        {"a reference returns to its tag", {{0, dma::ref | 5, 20, 1}, {1, dma::end, 0, 2}}, {1, 2}},
        {"a call returns behind its data",
         {{0, dma::call | 1, 10, 1}, {2, dma::end, 0, 2}, {10, dma::ret | 2, 0, 3}},
         {1, 3, 2}},
        {"a call inside a call",
         {{0, dma::call, 10, 1},
          {1, dma::end, 0, 2},
          {10, dma::call, 20, 3},
          {11, dma::ret, 0, 4},
          {20, dma::ret, 0, 5}},
         {1, 3, 5, 4, 2}},
        {"a return without a call ends", {{0, dma::ret, 5, 1}, {1, dma::end, 0, 2}}, {1}},
        {"the end of a called packet ends all",
         {{0, dma::call, 5, 1}, {1, dma::end, 0, 2}, {5, dma::end, 0, 3}},
         {1, 3}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        PacketMemory packets;
        for (const Tag& tag : c.tags)
            packets.start[tag.place] =
                dma::tag(tag.kind, packets.address(tag.to), vif::mark(tag.mark), vif::nop | vif::interrupt);
        Marks marks;
        EXPECT_TRUE(marks.run(packets.address()));
        EXPECT_EQ(marks.seen, c.marks);
    }
}

TEST(Chain, DamagedOnesAreBrokenOffAndTheFrameStillEnds) {
    PacketMemory packets;
    const u32 call = packets.address(10), twoCalls = packets.address(20);
    packets.start[20] = dma::tag(dma::call, packets.address(21));
    packets.start[21] = dma::tag(dma::call, packets.address(22));
    packets.start[22] = dma::tag(dma::end);
    const struct {
        const char* name;
        Quadword tag;
    } cases[] = {
        {"cleared memory", {}},
        {"an unknown kind", dma::tag(0x40000000)},
        {"no memory at the next tag", dma::tag(dma::next, 0x00080000)},
        {"the next tag begins inside a quadword", dma::tag(dma::next, call + 4)},
        {"data run over the end of memory", dma::tag(dma::ref | 2, memory::mainSize - 16)},
        {"a third call inside two others", dma::tag(dma::call, twoCalls)},
        {"a loop", dma::tag(dma::next, call)},
        {"an unknown code", dma::tag(dma::end, 0, 0x55000000)},
        {"a form of vectors that nobody writes", dma::tag(dma::end, 0, 0x65010000)},
        {"drawing data between two quadwords", dma::tag(dma::end | 1, 0, vif::direct(1))},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        packets.start[0] = dma::tag(dma::next, call, vif::mark(5), vif::nop | vif::interrupt);
        packets.start[10] = c.tag;
        Marks marks;
        EXPECT_FALSE(marks.run(packets.address()));
        EXPECT_EQ(marks.seen, (std::vector<u32>{5, vif::frameMark}));
    }
}

TEST(Chain, TheNextOneBehindADamagedOneStartsAnew) {
    PacketMemory packets;
    const Quadword pair = testing::halves(7, gs::TEXA);
    const Quadword drawing[] = {dma::tag(dma::cnt | 2, 0, 0, vif::direct(2)),
                                testing::halves(gif::registersTag(5), gif::addressAndData), pair};
    const Quadword unpacking[] = {dma::tag(dma::cnt | 1, 0, 0, vif::unpackV4_32(5, 0)), pair};
    testing::gsRegisters();
    for (const std::span<const Quadword> damaged : {std::span<const Quadword>(drawing), {unpacking}}) {
        packets.clear();
        for (const Quadword& quadword : damaged)
            packets.add(quadword);
        packets.add(dma::tag(0));
        const u32 second = packets.size();
        packets.add({dma::tag(dma::end | 2, 0, 0, vif::direct(2)),
                     testing::halves(gif::registersTag(1), gif::addressAndData), pair});
        Marks marks;
        EXPECT_FALSE(marks.run(packets.address()));
        testing::gsRegisters();
        EXPECT_TRUE(marks.run(packets.address(second)));
        EXPECT_EQ(testing::gsRegisters(), (std::vector<testing::RegisterWrite>{{0, 2, gs::TEXA, 7}}));
    }
}

TEST(Chain, AMarkIsReportedOnce) {
    PacketMemory packets;
    packets.add({dma::tag(dma::cnt, 0, vif::mark(5), vif::nop | vif::interrupt),
                 dma::tag(dma::end, 0, vif::nop, vif::nop | vif::interrupt)});
    Marks marks;
    EXPECT_TRUE(marks.run(packets.address()));
    EXPECT_EQ(marks.seen, (std::vector<u32>{5, 0}));
}

TEST(Chain, AFramesEndIsReportedOnce) {
    PacketMemory packets;
    packets.add(dma::tag(dma::cnt, 0, vif::mark(vif::frameMark), vif::nop | vif::interrupt));
    Marks marks;
    EXPECT_FALSE(marks.run(packets.address()));  // cleared memory follows
    EXPECT_EQ(marks.seen, (std::vector<u32>{vif::frameMark}));
}

// Uploads run at their marks, between what is drawn before and after them.
TEST(Chain, SegmentsRunAtTheirMarks) {
    const auto write = [](PacketMemory& to, u32 tagKind, u32 code, u64 value) {
        to.add({dma::tag(tagKind | 2, 0, 0, code), testing::halves(gif::registersTag(1), gif::addressAndData),
                testing::halves(value, gs::TEXA)});
    };
    struct Uploads {
        PacketMemory packets;
        u32 next = 0;
    } uploads;
    write(uploads.packets, dma::cnt, 0, 10);
    write(uploads.packets, dma::end, 0, 11);
    write(uploads.packets, dma::end, 0, 12);
    uploads.next = uploads.packets.address();

    PacketMemory frame;
    for (u64 value : {1, 2, 3}) {
        write(frame, dma::cnt, vif::direct(2), value);
        frame.add(dma::tag(dma::cnt, 0, vif::mark(vif::uploadMark), vif::nop | vif::interrupt));
        if (value == 2)
            break;
    }
    write(frame, dma::end, vif::direct(2), 3);

    testing::gsRegisters();
    EXPECT_TRUE(graphics::runVif1Chain(
        frame.address(),
        [](void* argument, u32 mark) {
            EXPECT_EQ(mark, vif::uploadMark);
            u32& next = static_cast<Uploads*>(argument)->next;
            next = graphics::runGifChain(next);
        },
        &uploads));

    std::vector<u64> values;
    for (const testing::RegisterWrite& seen : testing::gsRegisters()) {
        EXPECT_EQ(seen.path, seen.value < 10 ? 2u : 3u);
        values.push_back(seen.value);
    }
    EXPECT_EQ(values, (std::vector<u64>{1, 10, 11, 2, 12, 3}));
    EXPECT_EQ(uploads.next, uploads.packets.address(uploads.packets.size()));

    const testing::ChainStatistics statistics = testing::chainStatistics();
    EXPECT_EQ(statistics.tags, 5u);
    EXPECT_EQ(statistics.quadwords, 11u);
    EXPECT_EQ(statistics.segments, 2u);
}

TEST(Chain, ABadSegmentIsReportedAndForgotten) {
    const Quadword pair = testing::halves(7, gs::TEXA);
    PacketMemory packets;
    packets.add({dma::tag(dma::cnt | 2), testing::halves(gif::registersTag(5), gif::addressAndData), pair,
                 dma::tag(dma::next, 0)});
    EXPECT_EQ(graphics::runGifChain(packets.address()), 0u);
    testing::gsRegisters();
    const Quadword next[] = {testing::halves(gif::registersTag(1), gif::addressAndData), pair};
    graphics::sendGif(next, 2);
    EXPECT_EQ(testing::gsRegisters(), (std::vector<testing::RegisterWrite>{{0, 3, gs::TEXA, 7}}));

    packets.start[0] = dma::tag(dma::next, 0);
    EXPECT_FALSE(graphics::sendVif0Chain(packets.address()));
    packets.start[0] = dma::tag(dma::end | 3);
    EXPECT_TRUE(graphics::sendVif0Chain(packets.address()));
}

}  // namespace
}  // namespace platform
