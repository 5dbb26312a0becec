#include "devices/device_heap.h"

#include "core/memory/bucket_heap.h"
#include "core/semaphore.h"

namespace corvanta {

namespace {

struct LockedHeap {
    alignas(16) u8 region[16384];
    BucketHeap heap;
    Semaphore lock{Semaphore::Type::Mutex};

    LockedHeap() { heap.addRegion(region, sizeof region); }
};

LockedHeap& lockedHeap() {
    static LockedHeap one;
    return one;
}

}  // namespace

void* DeviceHeap::Alloc(u32 size) {
    LockedHeap& own = lockedHeap();
    const ScopedLock hold(own.lock);
    return own.heap.alloc(int(size));
}

void DeviceHeap::Free(void* block) {
    if (!block)
        return;
    LockedHeap& own = lockedHeap();
    const ScopedLock hold(own.lock);
    own.heap.free(block);
}

}  // namespace corvanta
