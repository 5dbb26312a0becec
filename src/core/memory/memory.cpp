#include "core/memory/memory.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <new>

#include "core/memory/bucket_heap.h"
#include "core/semaphore.h"
#include "platform/graphics.h"
#include "platform/memory.h"
#include "platform/system.h"

namespace corvanta {
namespace {

enum HeapNumber { smallHeap, largeHeap, stringHeap };

constexpr int smallLimit = 1024;  // bytes; requests of this size or more go to the large heap
constexpr int sizeTable[] = {
    3'145'728,   // first region of the small heap
    25'165'824,  // first region of the large heap
    33'554'432,  // first growth of the large heap; each further one is twice as large
    327'680,     // first region of the string heap
    65'536,      // least growth of the string heap
};
constexpr i64 greatestGrowth = 256 * 1024 * 1024;

// Gives the heap a region of the wanted size or, when main memory has no such gap, the largest one that it
// has. False when not even the least size fits.
bool addRegion(BucketHeap& heap, i64 wanted, i64 least) {
    constexpr i64 page = 4096;
    for (i64 size = (std::max(wanted, least) + page - 1) & -page; size >= least; size -= page)
        if (void* const region = platform::memory::allocRegion(size)) {
            heap.addRegion(region, size);
            return true;
        }
    return false;
}

struct Heaps {
    BucketHeap small{smallHeap};
    BucketHeap large{largeHeap};
    int largeGrowths = 0;
    Semaphore lock{Semaphore::Type::Mutex};  // of the small and the large heap
    BucketHeap strings{stringHeap};
    Semaphore stringLock{Semaphore::Type::Mutex};  // taken before `lock`

    Heaps() {
        addRegion(strings, sizeTable[3], sizeTable[3]);
        addRegion(small, sizeTable[0], sizeTable[0]);
        addRegion(large, sizeTable[1], sizeTable[1]);
        std::printf("Heaps - Small: %d\tString: %d\tLarge: %d\n", total(small), total(strings), total(large));
    }

    static int total(BucketHeap& heap) { return heap.bytesInUse() + heap.bytesFree(); }

    BucketHeap& ownerOf(void* block) { return BucketHeap::numberOf(block) == smallHeap ? small : large; }

    void* allocLarge(int size, int alignment) {
        if (void* const block = large.allocAligned(size, alignment))
            return block;
        std::printf("Growing heap\n");
        const i64 growth = std::min(i64(sizeTable[2]) << largeGrowths, greatestGrowth);
        if (!addRegion(large, growth, BucketHeap::regionFor(size, alignment)))
            return nullptr;
        if (growth < greatestGrowth)
            ++largeGrowths;
        return large.allocAligned(size, alignment);
    }

    // When main memory is used up, the large heap may still have room.
    bool growStrings(int size) {
        const i64 least = BucketHeap::regionFor(size, 16);
        if (addRegion(strings, sizeTable[4], least))
            return true;
        const ScopedLock held(lock);
        for (const i64 wanted : {std::max<i64>(sizeTable[4], least), least}) {
            const int bytes = std::min<i64>(wanted, INT32_MAX) & -16;
            if (void* const region = large.alloc(bytes)) {
                strings.addRegion(region, bytes);
                return true;
            }
        }
        return false;
    }
};

// Made by the first allocation, which may come from a static object, and never destroyed.
Heaps& heaps() {
    alignas(Heaps) static u8 storage[sizeof(Heaps)];
    static Heaps* const all = new (storage) Heaps;
    return *all;
}

// The locks must be free: the end of the program allocates, too.
[[noreturn]] void stop(size_t size, const char* name, BucketHeap& heap) {
    Heaps& all = heaps();
    std::printf(
        "Fatally out of memory trying to allocate %zu bytes from %s\n"
        "Heap has %d bytes allocated in %d allocations\n"
        "Heap sizes: %dKb large, %dKb small\n",
        size, name, heap.bytesInUse(), heap.blocksInUse(), Heaps::total(all.large) / 1024,
        Heaps::total(all.small) / 1024);
    platform::system::exit(1);
}

}  // namespace

void* Memory::Alloc(int size) { return AllocAligned(size, 16); }

void* Memory::AllocAligned(int size, int alignment) {
    if (size <= 0)
        return nullptr;
    Heaps& all = heaps();
    const ScopedLock held(all.lock);
    if (size < smallLimit)
        if (void* const block = all.small.allocAligned(size, alignment))
            return block;
    return all.allocLarge(size, alignment);
}

void Memory::Free(void* block) {
    if (!block)
        return;
    platform::graphics::awaitChain();  // which may refer to it
    Heaps& all = heaps();
    const ScopedLock held(all.lock);
    all.ownerOf(block).free(block);
}

void* Memory::Realloc(void* block, int size) {
    if (!block)
        return Alloc(size);
    platform::graphics::awaitChain();
    Heaps& all = heaps();
    const ScopedLock held(all.lock);
    BucketHeap& owner = all.ownerOf(block);
    void* moved = owner.resize(block, size);
    if (moved || size <= 0)
        return moved;
    moved = all.allocLarge(size, 16);
    if (moved) {
        std::memcpy(moved, block, owner.usableSize(block));
        owner.free(block);
    }
    return moved;
}

void* Memory::StringAlloc(int size) {
    Heaps& all = heaps();
    {
        const ScopedLock held(all.stringLock);
        void* text = all.strings.alloc(size);
        if (!text && all.growStrings(size))
            text = all.strings.alloc(size);
        if (text)
            return text;
    }
    stop(size, "String Heap", all.strings);
}

void Memory::StringFree(void* block) {
    if (!block)
        return;
    Heaps& all = heaps();
    const ScopedLock held(all.stringLock);
    all.strings.free(block);
}

void Memory::StopWithoutRoom(size_t size) { stop(size, "Large Heap", heaps().large); }

int Memory::GetUsedBytes() {
    Heaps& all = heaps();
    const ScopedLock held(all.lock);
    return all.large.bytesInUse() + all.small.bytesInUse();
}

u64 Memory::GetAllocationCount() {
    Heaps& all = heaps();
    const ScopedLock heldStrings(all.stringLock);
    const ScopedLock held(all.lock);
    return all.small.allocations() + all.large.allocations() + all.strings.allocations();
}

const int* Memory::GetSizeTable() { return sizeTable; }
void Memory::SetMarker(const char*) {}
void Memory::CheckHeaps() {}

}  // namespace corvanta
