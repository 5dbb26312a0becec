#pragma once

#include "core/memory/heap.h"

namespace corvanta {

// Blocks of 16 bytes and their multiples, each behind a header of 16 bytes. A freed block joins its free
// neighbours at once. Free blocks are kept in lists by size, and a bitmap tells which lists hold any. With
// the address sanitizer, only the payload of blocks in use may be touched.
class BucketHeap final : public Heap {
public:
    explicit BucketHeap(int ownNumber = 0) : number(ownNumber) {}

    static int numberOf(const void* block);         // of the heap that a block is from
    static i64 regionFor(i64 size, i64 alignment);  // bytes of a region that is sure to hold such a block

    void* alloc(int size) override;
    void* allocAligned(int size, int alignment) override;  // alignment: a power of two
    void* resize(void* block, int size) override;
    void free(void* block) override;
    void setTracing(bool) override {}
    void check() override {}
    int usableSize(void* block) override;
    bool isFree(void* block) override;
    void addRegion(void* start, int size) override;  // both multiples of 16
    int bytesInUse() override { return inUse; }
    int bytesFree() override { return totalBytes - inUse; }
    int blocksInUse() override { return blockCount; }
    int freeBlockCount() override { return freeCount; }
    int largestFreeBlock() override;
    int peakBytesInUse() override { return peak; }
    u64 allocations() const { return handedOut; }  // so far

private:
    struct Block;
    struct FreeBlock;

    // Sizes up to 32 KB have a list each. Each list after those holds a doubling of sizes, largest first.
    static constexpr int exactLists = 2048;
    static constexpr int listCount = exactLists + 16;

    static int listOf(u32 size);
    static int endOfDoubling(int list);
    static Block* following(Block* block);

    int highestFilledBelow(int end) const;
    int lowestFilledFrom(int first) const;
    FreeBlock* find(u32 size) const;
    void insert(Block* block);
    void remove(Block* block);
    Block* cut(Block* block, u32 size);
    void join(Block* block, Block* next);
    void release(Block* block);
    void countUse(int bytes);

    const int number;
    int totalBytes = 0;
    int inUse = 0;  // headers included
    int peak = 0;   // highest inUse so far
    int blockCount = 0;
    u64 handedOut = 0;
    int freeCount = 0;
    u64 filledLists[listCount / 64 + 1] = {};  // a bit for each list
    u64 filledWords = 0;                       // a bit for each word of filledLists
    FreeBlock* lists[listCount] = {};
};

}  // namespace corvanta
