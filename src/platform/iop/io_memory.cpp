#include "platform/iop/io_memory.h"

#include <algorithm>
#include <cstdio>
#include <mutex>

#include "platform/host_heap.h"

namespace platform::iop::io_memory {
namespace {

constexpr u32 end = 0x800000;
constexpr u32 granularity = 256;  // the game's streams move whole blocks of this size

alignas(granularity) u8 bytes[end];

struct Block {
    u32 address, size;
};

std::mutex lock;
constinit HostVector<Block> blocks;  // by address

}  // namespace

u32 allocate(u32 size) {
    if (size > end)
        return 0;
    size = std::max((size + granularity - 1) & ~(granularity - 1), granularity);
    const std::scoped_lock guard(lock);
    u32 address = stringBuffer + stringBytes;
    auto next = blocks.begin();
    for (; next != blocks.end() && next->address - address < size; ++next)
        address = next->address + next->size;
    if (end - address < size)
        return 0;
    blocks.insert(next, {address, size});
    return address;
}

void release(u32 address) {
    const std::scoped_lock guard(lock);
    const auto block = std::ranges::find(blocks, address, &Block::address);
    if (block != blocks.end())
        blocks.erase(block);
    else
        std::printf("IOP: no memory block at 0x%X to free\n", address);
}

void releaseAll() {
    const std::scoped_lock guard(lock);
    blocks.clear();
}

u8* at(u32 address, u32 size) {
    const std::scoped_lock guard(lock);
    Block block{stringBuffer, stringBytes};
    if (address >= stringBuffer + stringBytes) {
        const auto next = std::ranges::upper_bound(blocks, address, {}, &Block::address);
        if (next == blocks.begin())
            return nullptr;
        block = next[-1];
    }
    const u32 offset = address - block.address;  // large below the string buffer
    return offset <= block.size && size <= block.size - offset ? bytes + address : nullptr;
}

}  // namespace platform::iop::io_memory
