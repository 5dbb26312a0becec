#pragma once

#include <atomic>
#include <mutex>

#include "platform/types.h"

// Main memory: one range of 256 MB. Everything that devices access is there, and its device address is its
// offset in the range.
namespace platform::memory {

constexpr u32 mainSize = 0x10000000;
constexpr u32 firstAddress = 0x100000;      // below it no address is valid, so that 0 means none
inline constinit u8* mainMemory = nullptr;  // set by the first allocation

void* allocRegion(size_t bytes);  // rounded up to 4096 bytes, zero-filled; null when nothing fits
void freeRegion(void* region);

u32 toDevice(const void* p);                      // null gives 0
inline void* fromDevice(u32 address, u32 size) {  // null when outside
    address &= mainSize - 1;  // the bits above say how the processor's caches treat the address
    return address >= firstAddress && size <= mainSize - address ? mainMemory + address : nullptr;
}
bool isMain(const void* p, size_t size);
u8* scratchpad();  // 16,384 bytes, 128-byte aligned, outside main memory

void* allocStatic(size_t bytes, size_t alignment);  // for DeviceStatic; works before main

// A static object that devices read or write: made on first use, never destroyed.
template <class T>
class DeviceStatic {
public:
    T& operator*() { return *get(); }
    T* operator->() { return get(); }

private:
    T* get() {
        if (!object.load(std::memory_order_acquire)) [[unlikely]]
            std::call_once(making, [this] {
                object = new (allocStatic(sizeof(T), alignof(T) > 128 ? alignof(T) : 128)) T();
            });
        return object.load(std::memory_order_relaxed);
    }

    std::once_flag making;
    std::atomic<T*> object = nullptr;
};

}  // namespace platform::memory
