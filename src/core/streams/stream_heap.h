#pragma once

#include <cstddef>

namespace corvanta {

// Where all stream objects live: small and short-lived, they would fragment the large heaps. Safe from any
// thread.
namespace StreamHeap {

void* Alloc(size_t size);
void Free(void* stream);

}  // namespace StreamHeap
}  // namespace corvanta
