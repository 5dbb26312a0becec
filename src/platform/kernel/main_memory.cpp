#include <sys/mman.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>

#include "platform/host_heap.h"
#include "platform/memory.h"
#include "platform/system.h"

namespace platform::memory {
namespace {

constexpr size_t pageSize = 4096;
constexpr size_t staticStart = 0x100000;  // below it no address is valid, so that 0 means none
constexpr size_t regionStart = 0x500000;
constexpr u32 addressMask = 0x0FFFFFFF;  // above it stands how the processor's caches treat the address

alignas(128) u8 scratchpadBytes[16384];

u8* reserve() {
    void* const start =
        mmap(nullptr, mainSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (start != MAP_FAILED)
        return static_cast<u8*>(start);
    std::printf("Memory: the host has no %u bytes of address space left\n", mainSize);
    system::exit(1);
}

u8* base() {
    static u8* const start = reserve();
    return start;
}

// Regions in use, in the order of their offsets.
struct Region {
    size_t start, end;
};
std::mutex regionLock;
constinit HostVector<Region> regions;

std::atomic<size_t> staticEnd = staticStart;

}  // namespace

void* allocRegion(size_t bytes) {
    if (bytes == 0 || bytes > mainSize)
        return nullptr;
    bytes = (bytes + pageSize - 1) & ~(pageSize - 1);
    const std::lock_guard lock(regionLock);
    size_t start = regionStart;
    auto next = regions.begin();
    while (next != regions.end() && next->start - start < bytes)
        start = next++->end;
    if (bytes > mainSize - start)
        return nullptr;
    regions.insert(next, {start, start + bytes});
    return base() + start;
}

void freeRegion(void* region) {
    if (!region)
        return;
    const std::unique_lock lock(regionLock);
    const size_t start = static_cast<u8*>(region) - base();
    const auto found = std::lower_bound(regions.begin(), regions.end(), start,
                                        [](const Region& r, size_t at) { return r.start < at; });
    if (found == regions.end() || found->start != start) {
        std::printf("Memory: %p is no region\n", region);
        system::exit(1);
    }
    madvise(region, found->end - start, MADV_DONTNEED);  // the next owner finds zeros again
    regions.erase(found);
}

bool isMain(const void* p, size_t size) {
    const size_t offset = static_cast<const u8*>(p) - base();
    return offset >= staticStart && offset <= mainSize && size <= mainSize - offset;
}

u32 toDevice(const void* p) {
    if (!p)
        return 0;
    if (!isMain(p, 1)) {
        std::printf("Memory: %p is no device address\n", p);
        system::exit(1);
    }
    return u32(static_cast<const u8*>(p) - base());
}

void* fromDevice(u32 address, u32 size) {
    address &= addressMask;
    return address >= staticStart && size <= mainSize - address ? base() + address : nullptr;
}

u8* scratchpad() { return scratchpadBytes; }

void* allocStatic(size_t bytes, size_t alignment) {
    size_t end = staticEnd, start;
    do {
        start = (end + alignment - 1) & ~(alignment - 1);
        if (bytes > regionStart - start) {
            std::printf("Memory: no room for %zu more bytes of static device data\n", bytes);
            system::exit(1);
        }
    } while (!staticEnd.compare_exchange_weak(end, start + bytes));
    return base() + start;
}

}  // namespace platform::memory
