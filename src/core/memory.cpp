#include "core/memory.h"

#include <atomic>
#include <cstring>
#include <new>

#include "platform/memory.h"

namespace corvanta {
namespace {

std::atomic<int> used = 0;

// The size stands in front of the block.
size_t& sizeOf(void* block) { return static_cast<size_t*>(block)[-1]; }

void* take(size_t size, size_t alignment = 16) {
    static u8* const region = static_cast<u8*>(platform::memory::allocRegion(0x8000000));
    static std::atomic<size_t> next = 0;
    const size_t start = reinterpret_cast<size_t>(region) + next.fetch_add(size + 2 * alignment);
    void* const block = reinterpret_cast<void*>((start + 2 * alignment - 1) & ~(alignment - 1));
    sizeOf(block) = size;
    used += int(size);
    return block;
}

}  // namespace

int Memory::GetUsedBytes() { return used; }
void* Memory::Alloc(int size) { return size > 0 ? take(size) : nullptr; }
void* Memory::AllocAligned(int size, int alignment) { return take(size, alignment); }
void Memory::Free(void* block) {
    if (block)
        used -= int(sizeOf(block));
}
void* Memory::Realloc(void* block, int size) {
    void* const moved = Alloc(size);
    if (block && moved)
        std::memcpy(moved, block, std::min(size_t(size), sizeOf(block)));
    return moved;
}
void* Memory::StringAlloc(int size) { return take(size); }
void Memory::StringFree(void* block) { Free(block); }

}  // namespace corvanta

void* operator new(size_t size) { return corvanta::take(size); }
void operator delete(void* block) noexcept { corvanta::Memory::Free(block); }
void operator delete(void* block, size_t) noexcept { corvanta::Memory::Free(block); }
void* operator new(size_t size, std::align_val_t alignment) {
    return corvanta::Memory::AllocAligned(int(size), int(alignment));
}
void operator delete(void* block, std::align_val_t) noexcept { corvanta::Memory::Free(block); }
void* operator new(size_t size, const std::nothrow_t&) noexcept { return corvanta::take(size); }
void* operator new[](size_t size) { return corvanta::take(size); }
void operator delete[](void* block) noexcept { corvanta::Memory::Free(block); }
void operator delete[](void* block, size_t) noexcept { corvanta::Memory::Free(block); }
