#pragma once

#include "platform/types.h"

namespace corvanta {

// The program's allocation service over three heaps: small blocks, large blocks and text.
// The global operators new and delete come here. Safe from any thread.
class Memory {
public:
    static void* Alloc(int size);  // 16-byte aligned; null for 0 bytes and when nothing fits
    static void* AllocAligned(int size, int alignment);
    static void Free(void* block);
    static void* Realloc(void* block, int size);

    static void* StringAlloc(int size);  // never null
    static void StringFree(void* block);

    // Prints that the large heap has no room for that many bytes, then ends the program.
    [[noreturn]] static void StopWithoutRoom(size_t size);

    static int GetUsedBytes();        // of the small and the large heap
    static u64 GetAllocationCount();  // of all three heaps so far; a running frame adds none
    static const int* GetSizeTable();
    static void SetMarker(const char* tag);
    static void CheckHeaps();
};

}  // namespace corvanta
