#include "core/memory.h"

#include <atomic>
#include <cstring>
#include <new>

#include "platform/memory.h"

namespace corvanta {
namespace {

void* take(size_t size) {
    static u8* const region = static_cast<u8*>(platform::memory::allocRegion(0x8000000));
    static std::atomic<size_t> next = 0;
    u8* const block = region + next.fetch_add((size + 31) & ~size_t(15)) + 16;
    *reinterpret_cast<size_t*>(block - 16) = size;
    return block;
}

}  // namespace

void* Memory::Alloc(int size) { return size > 0 ? take(size) : nullptr; }
void* Memory::AllocAligned(int size, int alignment) {
    return reinterpret_cast<void*>((reinterpret_cast<size_t>(take(size + alignment)) + alignment - 1) &
                                   ~size_t(alignment - 1));
}
void Memory::Free(void*) {}
void* Memory::Realloc(void* block, int size) {
    void* const moved = Alloc(size);
    if (block && moved)
        std::memcpy(moved, block,
                    std::min(size_t(size), *reinterpret_cast<size_t*>(static_cast<u8*>(block) - 16)));
    return moved;
}
void* Memory::StringAlloc(int size) { return take(size); }
void Memory::StringFree(void*) {}

}  // namespace corvanta

void* operator new(size_t size) { return corvanta::take(size); }
void operator delete(void*) noexcept {}
void operator delete(void*, size_t) noexcept {}
void* operator new(size_t size, std::align_val_t alignment) {
    return corvanta::Memory::AllocAligned(int(size), int(alignment));
}
void operator delete(void*, std::align_val_t) noexcept {}
