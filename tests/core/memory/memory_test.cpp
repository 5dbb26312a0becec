#include "core/memory/memory.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <memory>
#include <new>

#include "core/thread.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

constexpr int megabyte = 1024 * 1024;

TEST(MemoryTest, SmallRequestsGoOnInTheLargeHeapWhenTheirsIsFull) {
    const int count = 2 * Memory::GetSizeTable()[0] / 1023;
    const auto blocks = std::make_unique<void*[]>(count);
    for (int i = 0; i < count; ++i)
        ASSERT_NE(blocks[i] = Memory::Alloc(1023), nullptr);
    for (int i = 0; i < count; ++i)
        Memory::Free(blocks[i]);
}

TEST(MemoryTest, SmallAndLargeBlocksLieApart) {
    u8* const small = static_cast<u8*>(Memory::Alloc(1023));
    u8* const large = static_cast<u8*>(Memory::Alloc(1024));
    EXPECT_GT(std::abs(large - small), megabyte);
}

TEST(MemoryTest, NothingForSizesThatNoBlockCanHave) {
    const int used = Memory::GetUsedBytes();
    for (const int size : {0, -1, INT32_MIN, INT32_MAX, 300 * megabyte}) {
        EXPECT_EQ(Memory::Alloc(size), nullptr) << size;
        EXPECT_EQ(Memory::AllocAligned(size, 64), nullptr) << size;
    }
    EXPECT_EQ(Memory::GetUsedBytes(), used);
}

TEST(MemoryTest, TheLargeHeapGrowsByWhatARequestNeeds) {
    void* const block = Memory::Alloc(60 * megabyte);  // more than the first growth
    void* const other = Memory::AllocAligned(70 * megabyte, 4096);
    ASSERT_TRUE(block && other);
    Memory::Free(block);
    void* const again = Memory::Alloc(60 * megabyte);
    EXPECT_EQ(again, block);
    Memory::Free(again);
    Memory::Free(other);
}

TEST(MemoryTest, EachGrowthIsTwiceAsLarge) {
    Console console;
    for (int i = 0; i < 3; ++i)
        EXPECT_NE(Memory::Alloc(30 * megabyte), nullptr);
    EXPECT_EQ(console.text(), "Growing heap\nGrowing heap\n");
}

TEST(MemoryTest, ReallocMovesOutOfAFullHeapWithTheContents) {
    const int used = Memory::GetUsedBytes();
    char* text = static_cast<char*>(Memory::Realloc(nullptr, 500));
    std::strcpy(text, "kept");
    text = static_cast<char*>(Memory::Realloc(text, 5 * megabyte));  // above the small heap's region
    EXPECT_STREQ(text, "kept");
    EXPECT_EQ(Memory::Realloc(text, -1), nullptr);
    EXPECT_STREQ(text, "kept");
    EXPECT_EQ(Memory::Realloc(text, 0), nullptr);
    EXPECT_EQ(Memory::GetUsedBytes(), used);
}

TEST(MemoryTest, StringsOutliveTheEndOfMainMemory) {
    void* const longer = Memory::StringAlloc(megabyte);  // the string heap grows by what it needs
    std::memset(longer, 1, megabyte);
    while (Memory::Alloc(16 * megabyte)) {
    }
    void* const last = Memory::StringAlloc(2 * megabyte);  // from the large heap
    std::memset(last, 1, 2 * megabyte);
    Memory::StringFree(longer);
    Memory::StringFree(last);
}

TEST(MemoryDeathTest, WithoutRoomTheProgramEndsAndSaysWhy) {
    const auto exhaust = [](auto allocate) {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        void* volatile block;
        do {
            block = allocate(megabyte);
        } while (block);
    };
    EXPECT_EXIT(exhaust([](int size) { return ::operator new(size); }), ::testing::ExitedWithCode(1),
                "Fatally out of memory trying to allocate 1048576 bytes from Large Heap\n"
                "Heap has [0-9]+ bytes allocated in [0-9]+ allocations\n"
                "Heap sizes: [0-9]+Kb large, 3072Kb small\n");
    EXPECT_EXIT(exhaust(Memory::StringAlloc), ::testing::ExitedWithCode(1),
                "1048576 bytes from String Heap\n");
}

TEST(MemoryTest, EveryFormOfNewComesFromTheHeaps) {
    struct alignas(256) Wide {
        char bytes[256];
    };
    const auto used = [] { return Memory::GetUsedBytes(); };
    const int before = used();
    const u64 allocations = Memory::GetAllocationCount();

    void* const nothing = ::operator new(0);
    EXPECT_NE(nothing, nullptr);
    EXPECT_GT(used(), before);
    ::operator delete(nothing);
    EXPECT_EQ(Memory::GetAllocationCount(), allocations + 1);

    const auto one = std::make_unique<Wide>();
    const auto several = std::make_unique<Wide[]>(3);
    const std::unique_ptr<Wide> polite(new (std::nothrow) Wide);
    for (const Wide* const wide : {one.get(), several.get(), polite.get()})
        EXPECT_EQ(reinterpret_cast<size_t>(wide) % 256, 0u);
    EXPECT_GE(used(), before + 5 * 256);

    EXPECT_EQ(::operator new(size_t(1) << 40, std::nothrow), nullptr);
    EXPECT_EQ(::operator new[](300 * megabyte, std::align_val_t(64), std::nothrow), nullptr);
}

TEST(MemoryTest, ThreadsShareTheHeaps) {
    struct Worker : Thread {
        Worker() : Thread(Priority::Level3) {}
        void Run() override {
            for (int i = 0; i < 20'000; ++i) {
                const int size = 1 + i * 37 % 2000;
                u8* const block = static_cast<u8*>(Memory::Alloc(size));
                void* const text = Memory::StringAlloc(size);
                std::memset(block, size, size);
                std::memset(text, 0, size);
                intact = intact && block[0] == u8(size) && block[size - 1] == u8(size);
                Memory::Free(block);
                Memory::StringFree(text);
            }
        }
        bool intact = true;
    };
    const int before = Memory::GetUsedBytes();
    {
        Worker workers[4];
        for (Worker& worker : workers)
            worker.Start();
        for (Worker& worker : workers) {
            worker.Wait();
            EXPECT_TRUE(worker.intact);
        }
    }
    EXPECT_EQ(Memory::GetUsedBytes(), before);
}

#ifdef __SANITIZE_ADDRESS__
TEST(MemoryDeathTest, TheSanitizerSeesUseOutsideLiveBlocks) {
    volatile char* const block = static_cast<char*>(Memory::Alloc(100'000));
    EXPECT_DEATH(block[100'000] = 1, "use-after-poison");
    EXPECT_DEATH(block[-1] = 1, "use-after-poison");
    Memory::Free(const_cast<char*>(block));
    EXPECT_DEATH(block[50'000] = 1, "use-after-poison");  // the start may be in use again
}
#endif

}  // namespace
}  // namespace corvanta
