#include "core/lua/lua_pool.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "tests/support/console.h"

namespace corvanta {
namespace {

constexpr int sizeBinned = 0, firstFit = 1;

char* text(void* block) { return static_cast<char*>(block); }

TEST(LuaPool, ReusesAFreedBlockForTheSameSizeOnly) {
    LuaPool pool(4096);
    void* const block = pool.allocate(100);
    pool.allocate(8);
    pool.release(block, 100);
    EXPECT_NE(pool.allocate(96), block);
    EXPECT_EQ(pool.allocate(103), block) << "both are rounded to 104";
}

TEST(LuaPool, FirstFitJoinsWhatWasFreed) {
    LuaPool pool(4096);
    void* blocks[3];
    for (void*& block : blocks)
        block = pool.allocate(8);
    pool.allocate(8);
    for (const int i : {0, 2, 1})
        pool.release(blocks[i], 8);

    pool.setMode(firstFit);
    pool.setMode(sizeBinned);
    EXPECT_EQ(pool.allocate(24), blocks[0]);
}

TEST(LuaPool, ServesNewSizesFromAllThatFirstFitJoined) {
    Console console;
    LuaPool pool(64 * 1024);
    std::vector<void*> blocks;
    while (void* const block = pool.allocate(64))
        blocks.push_back(block);
    ASSERT_EQ(blocks.size(), 1024u);

    pool.setMode(firstFit);
    for (size_t i = 0; i < blocks.size(); ++i) {
        if (i != 512)  // keeps the two halves apart
            pool.release(blocks[i], 64);
    }
    pool.setMode(sizeBinned);
    int served = 0;
    while (pool.allocate(1000))
        ++served;
    EXPECT_EQ(served, 2 * 32);
    for (int half = 0; half < 2; ++half)
        EXPECT_NE(pool.allocate(511 * 64 - 32 * 1000), nullptr) << "what is left of each half";
    EXPECT_EQ(console.text(), "I'm all out\n") << "once";
}

TEST(LuaPool, LosesNothingWhenABlockShrinksOrTheModeChanges) {
    LuaPool pool(1024);
    for (const int mode : {firstFit, sizeBinned}) {
        pool.release(pool.allocate(1024), 1024);
        pool.setMode(mode);
        void* const block = pool.reallocate(nullptr, 0, 1024);
        EXPECT_EQ(pool.reallocate(block, 1024, 1000), block);
        void* const rest = pool.allocate(24);
        EXPECT_TRUE(pool.owns(rest)) << mode;
        pool.release(rest, 24);
        pool.release(block, 1000);
    }
}

TEST(LuaPool, FallsBackOnMemoryAndAlwaysShrinks) {
    struct Block {
        const char* name;
        int size;
        void* address;
    };
    LuaPool pool(2048);
    Block inPool{"in the pool", 1000, pool.reallocate(nullptr, 0, 1000)};
    EXPECT_FALSE(pool.owns(pool.reallocate(nullptr, 0, 1025)));
    EXPECT_TRUE(pool.owns(pool.reallocate(nullptr, 0, 1024)));
    Block outside{"pool full", 1000, pool.reallocate(nullptr, 0, 1000)};
    Block large{"too large for a pool", 5000, pool.reallocate(nullptr, 0, 5000)};
    EXPECT_TRUE(pool.owns(inPool.address));
    EXPECT_FALSE(pool.owns(outside.address));
    EXPECT_FALSE(pool.owns(large.address));

    for (Block block : {inPool, outside, large}) {
        std::memset(block.address, 'x', block.size);
        for (const int size : {500, 900, 3000, 40}) {
            block.address = pool.reallocate(block.address, block.size, size);
            ASSERT_NE(block.address, nullptr) << block.name;
            EXPECT_EQ(text(block.address)[std::min(size, 500) - 1], 'x') << block.name;
            block.size = size;
        }
        pool.reallocate(block.address, block.size, 0);
    }
}

}  // namespace
}  // namespace corvanta
