#include <sys/mman.h>

#include <atomic>
#include <cstdio>
#include <mutex>

#include "platform/first_fit.h"
#include "platform/graphics.h"
#include "platform/kernel/address_space.h"
#include "platform/memory.h"
#include "platform/system.h"

namespace platform::memory {
namespace {

constexpr size_t pageSize = 4096;
constexpr size_t regionStart = 0x500000;

alignas(128) u8 scratchpadBytes[16384];

u8* base() {
    static u8* const start = mainMemory = reserveAddresses(mainSize);
    return start;
}

std::mutex regionLock;
constinit FirstFit regions(regionStart, mainSize);

std::atomic<size_t> staticEnd = firstAddress;

}  // namespace

void* allocRegion(size_t bytes) {
    if (bytes == 0 || bytes > mainSize)
        return nullptr;
    bytes = (bytes + pageSize - 1) & ~(pageSize - 1);
    const std::lock_guard lock(regionLock);
    const std::optional<size_t> start = regions.take(bytes);
    return start ? base() + *start : nullptr;
}

void freeRegion(void* region) {
    if (!region)
        return;
    graphics::awaitChain();  // the chain may refer to the region
    const std::unique_lock lock(regionLock);
    const auto found = regions.release(static_cast<u8*>(region) - base());
    if (!found) {
        std::printf("Memory: %p is no region\n", region);
        system::exit(1);
    }
    madvise(region, found->end - found->start, MADV_DONTNEED);  // the next owner finds zeros again
}

bool isMain(const void* p, size_t size) {
    const size_t offset = static_cast<const u8*>(p) - base();
    return offset >= firstAddress && offset <= mainSize && size <= mainSize - offset;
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
