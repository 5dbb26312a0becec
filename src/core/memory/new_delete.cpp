#include <climits>
#include <new>

#include "core/memory/memory.h"

// Every form of the global operators goes to the game's heaps.
namespace {

using corvanta::Memory;

void* allocateOrNull(size_t size, size_t alignment) {
    if (size > INT_MAX || alignment > INT_MAX)
        return nullptr;
    return Memory::AllocAligned(size ? size : 1, alignment);
}

void* allocate(size_t size, size_t alignment = 16) {
    if (void* const block = allocateOrNull(size, alignment))
        return block;
    Memory::StopWithoutRoom(size);
}

}  // namespace

using std::align_val_t;
using std::nothrow_t;

void* operator new(size_t size) { return allocate(size); }
void* operator new[](size_t size) { return allocate(size); }
void* operator new(size_t size, align_val_t alignment) { return allocate(size, size_t(alignment)); }
void* operator new[](size_t size, align_val_t alignment) { return allocate(size, size_t(alignment)); }

void* operator new(size_t size, const nothrow_t&) noexcept { return allocateOrNull(size, 16); }
void* operator new[](size_t size, const nothrow_t&) noexcept { return allocateOrNull(size, 16); }
void* operator new(size_t size, align_val_t alignment, const nothrow_t&) noexcept {
    return allocateOrNull(size, size_t(alignment));
}
void* operator new[](size_t size, align_val_t alignment, const nothrow_t&) noexcept {
    return allocateOrNull(size, size_t(alignment));
}

void operator delete(void* block) noexcept { Memory::Free(block); }
void operator delete[](void* block) noexcept { Memory::Free(block); }
void operator delete(void* block, size_t) noexcept { Memory::Free(block); }
void operator delete[](void* block, size_t) noexcept { Memory::Free(block); }
void operator delete(void* block, align_val_t) noexcept { Memory::Free(block); }
void operator delete[](void* block, align_val_t) noexcept { Memory::Free(block); }
void operator delete(void* block, size_t, align_val_t) noexcept { Memory::Free(block); }
void operator delete[](void* block, size_t, align_val_t) noexcept { Memory::Free(block); }
void operator delete(void* block, const nothrow_t&) noexcept { Memory::Free(block); }
void operator delete[](void* block, const nothrow_t&) noexcept { Memory::Free(block); }
void operator delete(void* block, align_val_t, const nothrow_t&) noexcept { Memory::Free(block); }
void operator delete[](void* block, align_val_t, const nothrow_t&) noexcept { Memory::Free(block); }
