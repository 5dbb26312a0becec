#pragma once

#include <cstddef>

namespace corvanta {

// Where all stream objects live: they are small and short-lived and would break up the large heaps.
// Safe from any thread.
namespace StreamHeap {

void* Alloc(size_t size);
void Free(void* stream);

}  // namespace StreamHeap
}  // namespace corvanta
