#pragma once

#include <sys/mman.h>

#include <cstdio>

#include "platform/system.h"

namespace platform::memory {

// Reserves zeroed memory that takes up the host's memory only where it is touched. It uses large pages if
// the host has them: a frame reads many megabytes in small pieces, more than the processor's TLB covers with
// small pages.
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
