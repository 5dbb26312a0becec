#include "core/memory/bucket_heap.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <vector>

namespace corvanta {
namespace {

class BucketHeapTest : public ::testing::Test {
protected:
    static constexpr int regionSize = 0x40000;

    BucketHeapTest() : region(std::make_unique<Region>()) { heap.addRegion(region->bytes, regionSize); }

    struct Region {
        alignas(64) u8 bytes[regionSize];
    };
    std::unique_ptr<Region> region;
    BucketHeap heap;
};

TEST_F(BucketHeapTest, FreedNeighboursBecomeOneBlockInEveryOrder) {
    const int orders[][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}};
    for (const auto& order : orders) {
        void* const blocks[] = {heap.alloc(100), heap.alloc(200), heap.alloc(300)};
        EXPECT_EQ(heap.blocksInUse(), 3);
        for (const int i : order)
            heap.free(blocks[i]);
        EXPECT_EQ(heap.freeBlockCount(), 1);
        EXPECT_EQ(heap.largestFreeBlock(), regionSize - 16);
        EXPECT_EQ(heap.bytesInUse(), 0);
        EXPECT_EQ(heap.peakBytesInUse(), 128 + 224 + 320);
    }
}

TEST_F(BucketHeapTest, ARestTooSmallForABlockStaysWithIt) {
    void* const first = heap.alloc(112);
    void* const fence = heap.alloc(1);
    heap.free(first);
    void* const again = heap.alloc(96);
    EXPECT_EQ(again, first);
    EXPECT_EQ(heap.usableSize(again), 112);
    heap.free(again);
    EXPECT_EQ(heap.usableSize(heap.alloc(80)), 80);
    heap.free(fence);
}

TEST_F(BucketHeapTest, TakesTheLargestBlockOfTheFirstDoublingThatHasRoom) {
    void* blocks[4];
    const int sizes[] = {144, 240, 176, 496};  // the first three are in the same doubling
    for (int i = 0; i < 4; ++i) {
        blocks[i] = heap.alloc(sizes[i]);
        heap.alloc(1);
    }
    for (void* const block : blocks)
        heap.free(block);
    EXPECT_EQ(heap.alloc(160), blocks[1]);
    EXPECT_EQ(heap.alloc(160), blocks[2]);
    EXPECT_EQ(heap.alloc(160), blocks[3]);
}

TEST_F(BucketHeapTest, AlignedBlocksLeaveWhatLiesBeforeThemFree) {
    for (const int alignment : {16, 32, 64, 128, 4096}) {
        void* const block = heap.allocAligned(1, alignment);
        EXPECT_EQ(reinterpret_cast<size_t>(block) % alignment, 0u);
        EXPECT_GE(heap.usableSize(block), 1);
        EXPECT_EQ(heap.blocksInUse(), 1);
        EXPECT_EQ(heap.freeBlockCount(), alignment == 16 ? 1 : 2);
        heap.free(block);
        EXPECT_EQ(heap.freeBlockCount(), 1);
    }
}

TEST_F(BucketHeapTest, ResizesInPlaceWhereTheNextBlockIsFree) {
    void* const block = heap.alloc(100);
    std::memset(block, 7, 100);
    EXPECT_EQ(heap.resize(block, 5000), block);
    EXPECT_EQ(heap.resize(block, 50), block);
    EXPECT_EQ(heap.freeBlockCount(), 1);

    void* const fence = heap.alloc(1);
    u8* const moved = static_cast<u8*>(heap.resize(block, 5000));
    EXPECT_GT(static_cast<void*>(moved), fence);
    EXPECT_EQ(std::count(moved, moved + 50, 7), 50);
    EXPECT_EQ(heap.resize(moved, regionSize), nullptr);
    EXPECT_EQ(moved[49], 7);
    EXPECT_EQ(heap.resize(moved, 0), nullptr);
    EXPECT_EQ(heap.blocksInUse(), 1);
}

TEST_F(BucketHeapTest, SizesThatNoBlockCanHaveGiveNull) {
    void* const block = heap.alloc(100);
    for (const int size : {-1, INT32_MIN, INT32_MAX, INT32_MAX - 15, regionSize}) {
        EXPECT_EQ(heap.alloc(size), nullptr) << size;
        EXPECT_EQ(heap.allocAligned(size, 64), nullptr) << size;
        EXPECT_EQ(heap.resize(block, size), nullptr) << size;
    }
}

// Random work on many blocks: contents stay, figures agree, and in the end nothing is lost.
TEST_F(BucketHeapTest, KeepsContentsAndLosesNothing) {
    struct Held {
        u8* start;
        int size;
        u8 mark;
    };
    std::vector<Held> held;
    std::mt19937 random(1);
    for (int step = 0; step < 100'000; ++step) {
        const int size = 1 + random() % (random() % 50 ? 600 : 60'000);
        const size_t at = random() % 200;
        if (at < held.size()) {
            Held& old = held[at];
            ASSERT_EQ(std::count(old.start, old.start + old.size, old.mark), old.size);
            void* const moved = random() % 4 ? nullptr : heap.resize(old.start, size);
            if (moved) {
                old.start = static_cast<u8*>(moved);
                ASSERT_EQ(std::count(old.start, old.start + std::min(size, old.size), old.mark),
                          std::min(size, old.size));
                old.size = size;
                std::memset(old.start, old.mark, size);
                continue;
            }
            heap.free(old.start);
            old = held.back();
            held.pop_back();
        } else if (void* const block = heap.allocAligned(size, 16 << random() % 4)) {
            held.push_back({static_cast<u8*>(block), size, u8(step)});
            std::memset(block, u8(step), size);
        }
        ASSERT_EQ(heap.blocksInUse(), int(held.size()));
    }
    for (const Held& block : held)
        heap.free(block.start);
    EXPECT_EQ(heap.freeBlockCount(), 1);
    EXPECT_EQ(heap.bytesFree(), regionSize);
}

}  // namespace
}  // namespace corvanta
