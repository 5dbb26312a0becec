#include "core/memory/bucket_heap.h"

#include <algorithm>
#include <bit>
#include <cstring>

#ifdef POISON_FREE_MEMORY
#include <sanitizer/asan_interface.h>
#endif

namespace corvanta {

struct BucketHeap::Block {
    u32 size;  // header included
    i32 heap;  // the heap's number
    u16 used;
    u16 last;      // no block follows in the region
    u32 distance;  // to the block before; 0 for the first

    void* payload() { return this + 1; }
    static Block* of(const void* payload) { return static_cast<Block*>(const_cast<void*>(payload)) - 1; }
};

struct BucketHeap::FreeBlock : Block {
    FreeBlock* next;
    FreeBlock* previous;
};

namespace {

constexpr int headerSize = 16;
constexpr int leastBlock = 32;

// The size of a block with this payload; 0 when there can be none.
u32 blockSize(int size) {
    if (size < 0 || size > 0x7FFFFFE0)
        return 0;
    return std::max((u32(size) + headerSize + 15) & ~15u, u32(leastBlock));
}

void poison([[maybe_unused]] void* start, [[maybe_unused]] size_t size) {
#ifdef POISON_FREE_MEMORY
    __asan_poison_memory_region(start, size);
#endif
}

void unpoison([[maybe_unused]] void* start, [[maybe_unused]] size_t size) {
#ifdef POISON_FREE_MEMORY
    __asan_unpoison_memory_region(start, size);
#endif
}

}  // namespace

int BucketHeap::numberOf(const void* block) { return Block::of(block)->heap; }

i64 BucketHeap::regionFor(i64 size, i64 alignment) {
    return size + headerSize + 15 + (alignment > 16 ? alignment + leastBlock : 0);
}

void* BucketHeap::alloc(int size) { return allocAligned(size, 16); }

void* BucketHeap::allocAligned(int size, int alignment) {
    static_assert(sizeof(Block) == headerSize && sizeof(FreeBlock) == leastBlock);
    const u32 needed = blockSize(size);
    const u32 spare = alignment > 16 ? alignment + leastBlock : 0;
    Block* block = needed ? find(needed + spare) : nullptr;
    if (!block)
        return nullptr;
    remove(block);

    // The block begins where its payload is aligned; the space before it goes back as a free block.
    if (const size_t past = reinterpret_cast<size_t>(block->payload()) & (alignment - 1); spare && past) {
        u32 lead = alignment - past;
        if (lead < leastBlock)
            lead += alignment;
        Block* const aligned = cut(block, lead);
        insert(block);
        block = aligned;
    }
    if (Block* const rest = cut(block, needed))
        insert(rest);

    block->used = 1;
    ++blockCount;
    ++handedOut;
    countUse(block->size);
    unpoison(block->payload(), size);
    return block->payload();
}

void* BucketHeap::resize(void* payload, int size) {
    if (!payload)
        return alloc(size);
    if (size == 0) {
        free(payload);
        return nullptr;
    }
    const u32 needed = blockSize(size);
    if (!needed)
        return nullptr;

    Block* const block = Block::of(payload);
    const u32 before = block->size;
    if (needed > before) {
        Block* const next = following(block);
        if (!next || next->used || before + next->size < needed) {
            void* const moved = alloc(size);
            if (moved) {
                std::memcpy(moved, payload, usableSize(payload));
                free(payload);
            }
            return moved;
        }
        remove(next);
        join(block, next);
    }
    poison(payload, before - headerSize);
    if (Block* const rest = cut(block, needed))
        release(rest);
    countUse(int(block->size) - int(before));
    unpoison(payload, size);
    return payload;
}

void BucketHeap::free(void* payload) {
    Block* const block = Block::of(payload);
    --blockCount;
    countUse(-int(block->size));
    poison(payload, block->size - headerSize);
    release(block);
}

// The caller may use the whole size.
int BucketHeap::usableSize(void* payload) {
    const int size = Block::of(payload)->size - headerSize;
    unpoison(payload, size);
    return size;
}

bool BucketHeap::isFree(void* payload) { return !Block::of(payload)->used; }

void BucketHeap::addRegion(void* start, int size) {
    Block* const block = static_cast<Block*>(start);
    *block = {.size = u32(size), .heap = number, .used = 0, .last = 1, .distance = 0};
    totalBytes += size;
    poison(start, size);
    insert(block);
}

int BucketHeap::largestFreeBlock() {
    const int list = highestFilledBelow(listCount);
    return list ? lists[list]->size - headerSize : 0;
}

// Exact lists go by units of 16 bytes, less one, so that a doubling of sizes begins at each power of two.
int BucketHeap::listOf(u32 size) {
    const u32 units = size / 16 - 1;
    return units < exactLists ? units : exactLists + std::bit_width(units / exactLists) - 1;
}

int BucketHeap::endOfDoubling(int list) {
    return list < exactLists ? std::bit_ceil(u32(list) + 1) : list + 1;
}

// 0 when there is none: no block is small enough for list 0.
int BucketHeap::highestFilledBelow(int end) const {
    int word = end / 64;
    u64 bits = filledLists[word] & ((u64(1) << end % 64) - 1);
    if (!bits) {
        const u64 words = filledWords & ((u64(1) << word) - 1);
        if (!words)
            return 0;
        word = std::bit_width(words) - 1;
        bits = filledLists[word];
    }
    return word * 64 + std::bit_width(bits) - 1;
}

int BucketHeap::lowestFilledFrom(int first) const {
    int word = first / 64;
    u64 bits = filledLists[word] & (~u64(0) << first % 64);
    if (!bits) {
        const u64 words = filledWords & (~u64(0) << (word + 1));
        if (!words)
            return 0;
        word = std::countr_zero(words);
        bits = filledLists[word];
    }
    return word * 64 + std::countr_zero(bits);
}

// The largest block of the first doubling of sizes that has one large enough.
BucketHeap::FreeBlock* BucketHeap::find(u32 size) const {
    const int end = endOfDoubling(listOf(size));
    const int near = highestFilledBelow(end);
    if (near >= listOf(size) && lists[near]->size >= size)
        return lists[near];
    const int far = lowestFilledFrom(end);
    return far ? lists[highestFilledBelow(endOfDoubling(far))] : nullptr;
}

// Puts the block before the first one of its list that is not larger.
void BucketHeap::insert(Block* block) {
    const int list = listOf(block->size);
    FreeBlock* const added = static_cast<FreeBlock*>(block);
    FreeBlock* previous = nullptr;
    FreeBlock* next = lists[list];
    while (list >= exactLists && next && next->size > block->size) {
        previous = next;
        next = next->next;
    }
    added->used = 0;
    added->next = next;
    added->previous = previous;
    if (next)
        next->previous = added;
    (previous ? previous->next : lists[list]) = added;
    filledLists[list / 64] |= u64(1) << list % 64;
    filledWords |= u64(1) << list / 64;
    ++freeCount;
}

void BucketHeap::remove(Block* block) {
    const FreeBlock* const removed = static_cast<FreeBlock*>(block);
    if (removed->next)
        removed->next->previous = removed->previous;
    --freeCount;
    if (removed->previous) {
        removed->previous->next = removed->next;
        return;
    }
    const int list = listOf(block->size);
    lists[list] = removed->next;
    if (removed->next)
        return;
    filledLists[list / 64] &= ~(u64(1) << list % 64);
    if (!filledLists[list / 64])
        filledWords &= ~(u64(1) << list / 64);
}

BucketHeap::Block* BucketHeap::following(Block* block) {
    return block->last ? nullptr : reinterpret_cast<Block*>(reinterpret_cast<u8*>(block) + block->size);
}

// Shortens a block and returns the rest, in no list yet; null when the rest would be too small for a block.
BucketHeap::Block* BucketHeap::cut(Block* block, u32 size) {
    const u32 restSize = block->size - size;
    if (restSize < leastBlock)
        return nullptr;
    Block* const next = following(block);
    Block* const rest = reinterpret_cast<Block*>(reinterpret_cast<u8*>(block) + size);
    *rest = {.size = restSize, .heap = number, .used = 0, .last = block->last, .distance = size};
    if (next)
        next->distance = restSize;
    block->size = size;
    block->last = 0;
    return rest;
}

void BucketHeap::join(Block* block, Block* next) {
    block->size += next->size;
    block->last = next->last;
    if (Block* const after = following(block))
        after->distance = block->size;
}

// Frees a block and joins it with its free neighbours.
void BucketHeap::release(Block* block) {
    block->used = 0;
    if (block->distance) {
        Block* const before = reinterpret_cast<Block*>(reinterpret_cast<u8*>(block) - block->distance);
        if (!before->used) {
            remove(before);
            join(before, block);
            block = before;
        }
    }
    if (Block* const next = following(block); next && !next->used) {
        remove(next);
        join(block, next);
    }
    insert(block);
}

void BucketHeap::countUse(int bytes) {
    inUse += bytes;
    peak = std::max(peak, inUse);
}

}  // namespace corvanta
