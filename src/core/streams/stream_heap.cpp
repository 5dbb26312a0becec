#include "core/streams/stream_heap.h"

#include <new>

#include "core/memory/bucket_heap.h"
#include "core/semaphore.h"

namespace corvanta {
namespace {

constexpr int regionSize = 64 * 1024;

struct SharedHeap {
    Semaphore lock{Semaphore::Type::Mutex};
    BucketHeap heap;
};

SharedHeap& streams() {
    static SharedHeap shared;
    return shared;
}

}  // namespace

void* StreamHeap::Alloc(size_t size) {
    auto& [lock, heap] = streams();
    const ScopedLock hold(lock);
    if (void* const block = heap.alloc(int(size)))
        return block;
    heap.addRegion(::operator new(regionSize, std::align_val_t(64)), regionSize);
    return heap.alloc(int(size));
}

void StreamHeap::Free(void* stream) {
    if (!stream)
        return;
    auto& [lock, heap] = streams();
    const ScopedLock hold(lock);
    heap.free(stream);
}

}  // namespace corvanta
