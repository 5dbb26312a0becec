#include "core/stream_heap.h"

#include "core/memory.h"

namespace corvanta {

void* StreamHeap::Alloc(size_t size) { return Memory::Alloc(int(size)); }
void StreamHeap::Free(void* stream) { Memory::Free(stream); }

}  // namespace corvanta
