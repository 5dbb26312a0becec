#include <sys/mman.h>

#include <atomic>

#include "platform/memory.h"

namespace platform::memory {
namespace {

u8* range() {
    static u8* const start = static_cast<u8*>(
        mmap(nullptr, mainSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0));
    return start;
}

std::atomic<size_t> next = 0x500000;

}  // namespace

void* allocRegion(size_t bytes) {
    const size_t at = next.fetch_add((bytes + 4095) & ~size_t(4095));
    return at + bytes <= mainSize ? range() + at : nullptr;
}

void freeRegion(void*) {}

}  // namespace platform::memory
