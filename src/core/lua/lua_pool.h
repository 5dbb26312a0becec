#pragma once

#include <map>
#include <memory>

#include "platform/types.h"

namespace corvanta {

// How a pool keeps its free memory.
class PoolStrategy {
public:
    static constexpr int granularity = 8;      // every size and address is a multiple of it
    static constexpr int largestBlock = 1024;  // for take; any size can be released

    virtual ~PoolStrategy() = default;

    virtual int mode() const = 0;
    virtual void* take(int size) = 0;  // null when nothing fits
    virtual void release(void* block, int size) = 0;
    virtual void moveTo(PoolStrategy& other) = 0;  // all free memory, before this strategy is deleted
};

// Keeps freed blocks apart by their exact size: constant time, but free neighbours never join.
class SizeBinStrategy : public PoolStrategy {
public:
    int mode() const override { return 0; }
    void* take(int size) override;
    void release(void* block, int size) override;
    void moveTo(PoolStrategy& other) override;

private:
    struct FreeBlock;
    struct FreeSpan;

    FreeBlock* bins[largestBlock / granularity + 1] = {};  // a list for each size
    FreeSpan* spans = nullptr;                             // free stretches that are larger than any block
    char* top = nullptr;                                   // new blocks are cut from here, up to `end`
    char* end = nullptr;
};

// Joins free neighbours and takes from the lowest address: for times when much is freed.
class FirstFitStrategy : public PoolStrategy {
public:
    int mode() const override { return 1; }
    void* take(int size) override;
    void release(void* block, int size) override;
    void moveTo(PoolStrategy& other) override;

private:
    std::map<char*, int> extents;  // start and size
};

// One region of memory for blocks of up to 1024 bytes.
class LuaPool {
public:
    explicit LuaPool(int regionSize);  // without a region when the size isn't above 0
    ~LuaPool();
    LuaPool(const LuaPool&) = delete;
    LuaPool& operator=(const LuaPool&) = delete;

    bool hasRegion() const { return region != nullptr; }
    bool owns(const void* block) const { return block >= region && block < region + size; }
    bool inUse() const { return blocks > 0; }
    void setMode(int mode);

    void* allocate(int bytes);  // null when the block is too large or doesn't fit
    void release(void* block, int bytes);

    // For Lua states: what the region can't give comes from Memory, and shrinking a block never fails.
    void* reallocate(void* old, int oldBytes, int newBytes);

private:
    void* take(int bytes);
    void give(void* block, int bytes);
    void* resize(void* old, int oldBytes, int newBytes);

    int size;
    char* region;
    std::unique_ptr<PoolStrategy> strategy;
    int blocks = 0;  // in use, including those that states got from Memory
    bool reportedFull = false;
};

}  // namespace corvanta
