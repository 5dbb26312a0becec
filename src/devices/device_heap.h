#pragma once

#include "platform/types.h"

namespace corvanta {

// The drivers' private heap of 16 KB. Safe from any thread.
class DeviceHeap {
public:
    static void* Alloc(u32 size);  // null when full
    static void Free(void* block);
};

// Base of the classes whose objects live on the DeviceHeap: `new` gives null when that heap is full.
struct OnDeviceHeap {
    static void* operator new(size_t size) noexcept { return DeviceHeap::Alloc(u32(size)); }
    static void operator delete(void* object) { DeviceHeap::Free(object); }
};

}  // namespace corvanta
