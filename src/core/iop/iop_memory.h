#pragma once

#include <atomic>
#include <memory>

#include "core/iop/iop.h"

namespace corvanta {

// A block of the I/O processor's memory, for spare storage and for data that its drivers read.
class IOPMemory {
public:
    explicit IOPMemory(int bytes);  // requests the memory without waiting for it
    ~IOPMemory();
    IOPMemory(const IOPMemory&) = delete;
    IOPMemory& operator=(const IOPMemory&) = delete;

    // Both wait until the request is answered; 0 when there was no room.
    u32 Address();
    int Size() { return Address() ? size : 0; }

private:
    static void keepAddress(const IOPCommand& reply, intptr_t memory);

    const int size;
    u32 address = 0;
    std::atomic<bool> ready = false;
};

// Moves bytes between main memory and an IOPMemory. Small pieces go through a copy of one block.
class IOPBlockCache {
public:
    explicit IOPBlockCache(IOPMemory& iopMemory, int commandChannel = 0)
        : memory(iopMemory), channel(commandChannel) {}
    ~IOPBlockCache() { writeBack(); }
    IOPBlockCache(const IOPBlockCache&) = delete;
    IOPBlockCache& operator=(const IOPBlockCache&) = delete;

    // Both return the bytes moved: fewer at the end of the memory.
    int read(void* to, int position, int count);
    int write(const void* from, int position, int count);
    void writeBack();

private:
    static constexpr int blockSize = 256;
    struct alignas(64) Buffer {
        char bytes[blockSize];
    };

    int bytesInside(int position, int count) const;
    int directBytes(const void* data, int position, int count) const;
    void select(int index);
    void fetch();
    int selectedBytes() const;
    void copyToMain(int position, void* to, int count);
    void copyToIop(const void* from, int position, int count);

    IOPMemory& memory;
    const int channel;
    const std::unique_ptr<Buffer> buffer = std::make_unique<Buffer>();
    int block = 0;       // index of the block that the buffer mirrors
    bool valid = false;  // the buffer holds the contents of `block`
    bool dirty = false;  // the buffer has changes that the memory lacks
    std::atomic<bool> arrived = false;
};

}  // namespace corvanta
