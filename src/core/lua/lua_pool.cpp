#include "core/lua/lua_pool.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <new>

#include "core/memory/memory.h"

namespace corvanta {
namespace {

int rounded(int bytes) { return (bytes + PoolStrategy::granularity - 1) & -PoolStrategy::granularity; }

}  // namespace

struct SizeBinStrategy::FreeBlock {
    FreeBlock* next;
};

struct SizeBinStrategy::FreeSpan {
    FreeSpan* next;
    int size;
};

void* SizeBinStrategy::take(int size) {
    FreeBlock*& bin = bins[size / granularity];
    if (FreeBlock* const block = bin) {
        bin = block->next;
        return block;
    }
    if (end - top < size) {
        if (!spans)
            return nullptr;
        if (top != end)
            release(top, int(end - top));
        top = reinterpret_cast<char*>(spans);
        end = top + spans->size;
        spans = spans->next;
    }
    void* const block = top;
    top += size;
    return block;
}

void SizeBinStrategy::release(void* block, int size) {
    if (size > largestBlock) {
        spans = new (block) FreeSpan{spans, size};
        return;
    }
    FreeBlock*& bin = bins[size / granularity];
    bin = new (block) FreeBlock{bin};
}

void SizeBinStrategy::moveTo(PoolStrategy& other) {
    if (top != end)
        other.release(top, int(end - top));
    while (FreeSpan* const span = spans) {
        spans = span->next;
        other.release(span, span->size);
    }
    for (int size = granularity; size <= largestBlock; size += granularity) {
        while (FreeBlock* const block = bins[size / granularity]) {
            bins[size / granularity] = block->next;
            other.release(block, size);
        }
    }
}

void* FirstFitStrategy::take(int size) {
    const auto extent =
        std::find_if(extents.begin(), extents.end(), [&](const auto& free) { return free.second >= size; });
    if (extent == extents.end())
        return nullptr;
    auto node = extents.extract(extent);
    char* const block = node.key();
    if (node.mapped() > size) {
        node.key() += size;
        node.mapped() -= size;
        extents.insert(std::move(node));
    }
    return block;
}

void FirstFitStrategy::release(void* block, int size) {
    char* const start = static_cast<char*>(block);
    auto next = extents.lower_bound(start);
    if (next != extents.end() && start + size == next->first) {
        size += next->second;
        next = extents.erase(next);
    }
    if (next != extents.begin()) {
        auto& [previousStart, previousSize] = *std::prev(next);
        if (previousStart + previousSize == start) {
            previousSize += size;
            return;
        }
    }
    extents.emplace_hint(next, start, size);
}

void FirstFitStrategy::moveTo(PoolStrategy& other) {
    for (const auto& [start, size] : extents)
        other.release(start, size);
}

LuaPool::LuaPool(int regionSize)
    : size(std::max(regionSize, 0) & -PoolStrategy::granularity),
      region(static_cast<char*>(Memory::Alloc(size))),
      strategy(std::make_unique<SizeBinStrategy>()) {
    if (region)
        strategy->release(region, size);
    else
        size = 0;
}

LuaPool::~LuaPool() { Memory::Free(region); }

void LuaPool::setMode(int mode) {
    if (strategy->mode() == mode)
        return;
    std::unique_ptr<PoolStrategy> wanted;
    if (mode == 0)
        wanted = std::make_unique<SizeBinStrategy>();
    else
        wanted = std::make_unique<FirstFitStrategy>();
    strategy->moveTo(*wanted);
    strategy = std::move(wanted);
}

void* LuaPool::allocate(int bytes) {
    void* const block = take(bytes);
    if (block)
        ++blocks;
    return block;
}

void LuaPool::release(void* block, int bytes) {
    give(block, bytes);
    --blocks;
}

void* LuaPool::reallocate(void* old, int oldBytes, int newBytes) {
    if (newBytes == 0) {
        if (old)
            release(old, oldBytes);
        return nullptr;
    }
    void* const block = resize(old, oldBytes, newBytes);
    if (block && !old)
        ++blocks;
    return block;
}

void* LuaPool::resize(void* old, int oldBytes, int newBytes) {
    const bool pooled = owns(old);
    const int oldSize = rounded(oldBytes), newSize = rounded(newBytes);
    if (pooled && newSize == oldSize)
        return old;

    void* block = take(newBytes);
    if (!block && !pooled) {
        block = Memory::Realloc(old, newBytes);
        return block || newBytes > oldBytes ? block : old;
    }
    if (!block && newSize < oldSize) {
        give(static_cast<char*>(old) + newSize, oldSize - newSize);
        return old;
    }
    if (!block)
        block = Memory::Alloc(newBytes);
    if (!block)
        return nullptr;
    if (old) {
        std::memcpy(block, old, std::min(oldBytes, newBytes));
        give(old, oldBytes);
    }
    return block;
}

void* LuaPool::take(int bytes) {
    if (bytes > PoolStrategy::largestBlock || !region)
        return nullptr;
    void* const block = strategy->take(rounded(bytes));
    if (!block && !reportedFull) {
        std::printf("I'm all out\n");
        reportedFull = true;
    }
    return block;
}

void LuaPool::give(void* block, int bytes) {
    if (owns(block))
        strategy->release(block, rounded(bytes));
    else
        Memory::Free(block);
}

}  // namespace corvanta
