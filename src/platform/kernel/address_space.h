#pragma once

#include <sys/mman.h>

#include <cstdio>

#include "platform/system.h"

namespace platform::memory {

// Zeros that take the host's memory only where they are touched. They come in large pages where the host has
// those: a frame reads many megabytes in small pieces, more than the processor keeps small pages for.
[[gnu::cold]] inline u8* reserveAddresses(size_t bytes) {
    constexpr size_t largePage = 2 << 20;
    void* const start = mmap(nullptr, bytes + largePage, PROT_READ | PROT_WRITE,
                             MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (start == MAP_FAILED) {
        std::printf("Memory: the host has no %zu bytes of address space left\n", bytes);
        system::exit(1);
    }
    u8* const aligned = static_cast<u8*>(start) + -reinterpret_cast<uintptr_t>(start) % largePage;
    madvise(aligned, bytes, MADV_HUGEPAGE);
    return aligned;
}

}  // namespace platform::memory
