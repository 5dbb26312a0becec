#pragma once

#include "platform/types.h"

namespace corvanta {

// Manages the blocks of the regions it is given. Not locked: each owner has a mutex of its own.
class Heap {
public:
    virtual ~Heap() = default;

    virtual void* alloc(int size) = 0;  // null when nothing fits
    virtual void* allocAligned(int size, int alignment) = 0;
    virtual void* resize(void* block, int size) = 0;
    virtual void free(void* block) = 0;
    virtual void setTracing(bool on) = 0;
    virtual void check() = 0;
    virtual int usableSize(void* block) = 0;
    virtual bool isFree(void* block) = 0;
    virtual void addRegion(void* start, int size) = 0;
    virtual int bytesInUse() = 0;  // headers included
    virtual int bytesFree() = 0;
    virtual int blocksInUse() = 0;
    virtual int freeBlockCount() = 0;
    virtual int largestFreeBlock() = 0;
    virtual int peakBytesInUse() = 0;
};

}  // namespace corvanta
