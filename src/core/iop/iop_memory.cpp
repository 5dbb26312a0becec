#include "core/iop/iop_memory.h"

#include <algorithm>
#include <cstring>

#include "platform/memory.h"

namespace corvanta {

IOPMemory::IOPMemory(int bytes) : size(bytes) {
    g_IOP.queueCommand({IOPCommand::Allocate, {0, 0, u32(size)}}, keepAddress, intptr_t(this), 0);
}

IOPMemory::~IOPMemory() {
    if (Address() == 0)
        return;
    g_IOP.queueCommand({IOPCommand::Free, {address}}, nullptr, 0, 0);
    g_IOP.flush(0);
}

u32 IOPMemory::Address() {
    if (!ready)
        g_IOP.flushUntil(ready, 0);
    return address;
}

void IOPMemory::keepAddress(const IOPCommand& reply, intptr_t memory) {
    IOPMemory& self = *reinterpret_cast<IOPMemory*>(memory);
    self.address = reply.word[0];
    self.ready = true;
}

int IOPBlockCache::read(void* to, int position, int count) {
    char* target = static_cast<char*>(to);
    const int total = bytesInside(position, count);
    for (int left = total, bytes; left > 0; left -= bytes, target += bytes, position += bytes) {
        bytes = directBytes(target, position, left);
        if (bytes > 0) {
            writeBack();
            copyToMain(position, target, bytes);
            continue;
        }
        select(position / blockSize);
        if (!valid)
            fetch();
        const int offset = position % blockSize;
        bytes = std::min(left, blockSize - offset);
        std::memcpy(target, buffer->bytes + offset, bytes);
    }
    return total;
}

int IOPBlockCache::write(const void* from, int position, int count) {
    const char* source = static_cast<const char*>(from);
    const int total = bytesInside(position, count);
    for (int left = total, bytes; left > 0; left -= bytes, source += bytes, position += bytes) {
        bytes = directBytes(source, position, left);
        if (bytes > 0) {
            writeBack();
            valid = false;  // the run may cover the block in the buffer
            copyToIop(source, position, bytes);
            continue;
        }
        select(position / blockSize);
        const int offset = position % blockSize;
        bytes = std::min(left, blockSize - offset);
        if (!valid && bytes < selectedBytes())
            fetch();  // the rest of the block keeps its contents
        std::memcpy(buffer->bytes + offset, source, bytes);
        valid = dirty = true;
        if (offset + bytes == blockSize)
            writeBack();
    }
    return total;
}

void IOPBlockCache::writeBack() {
    if (dirty)
        copyToIop(buffer->bytes, block * blockSize, selectedBytes());
    dirty = false;
}

int IOPBlockCache::bytesInside(int position, int count) const {
    return std::clamp(count, 0, std::max(0, memory.Size() - position));
}

// Whole blocks bypass the buffer when the I/O processor can reach the caller's data.
int IOPBlockCache::directBytes(const void* data, int position, int count) const {
    const int wholeBlocks = position % blockSize == 0 ? count - count % blockSize : 0;
    return platform::memory::isMain(data, wholeBlocks) ? wholeBlocks : 0;
}

void IOPBlockCache::select(int index) {
    if (index == block)
        return;
    writeBack();
    valid = false;
    block = index;
}

void IOPBlockCache::fetch() {
    copyToMain(block * blockSize, buffer->bytes, selectedBytes());
    valid = true;
}

int IOPBlockCache::selectedBytes() const { return std::min(blockSize, memory.Size() - block * blockSize); }

void IOPBlockCache::copyToMain(int position, void* to, int count) {
    arrived = false;
    g_IOP.queueCommand(
        {IOPCommand::CopyToMain, {memory.Address() + position, platform::memory::toDevice(to), u32(count)}},
        [](const IOPCommand&, intptr_t flag) { *reinterpret_cast<std::atomic<bool>*>(flag) = true; },
        intptr_t(&arrived), channel);
    g_IOP.flushUntil(arrived, channel);
}

// The bytes are copied at once, so the source may change as soon as this returns.
void IOPBlockCache::copyToIop(const void* from, int position, int count) {
    g_IOP.queueCommand(
        {IOPCommand::CopyToIop, {platform::memory::toDevice(from), memory.Address() + position, u32(count)}},
        nullptr, 0, channel);
}

}  // namespace corvanta
