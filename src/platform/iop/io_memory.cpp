#include "platform/iop/io_memory.h"

#include <algorithm>
#include <cstdio>
#include <mutex>

#include "platform/first_fit.h"

namespace platform::iop::io_memory {
namespace {

constexpr u32 end = 0x800000;
constexpr u32 granularity = 256;  // the game's streams move whole blocks of this size

alignas(granularity) u8 bytes[end];

std::mutex lock;
constinit FirstFit blocks(stringBuffer + stringBytes, end);

}  // namespace

u32 allocate(u32 size) {
    if (size > end)
        return 0;
    size = std::max((size + granularity - 1) & ~(granularity - 1), granularity);
    const std::scoped_lock guard(lock);
    return u32(blocks.take(size).value_or(0));
}

void release(u32 address) {
    const std::scoped_lock guard(lock);
    if (!blocks.release(address))
        std::printf("IOP: no memory block at 0x%X to free\n", address);
}

void releaseAll() {
    const std::scoped_lock guard(lock);
    blocks.releaseAll();
}

u8* at(u32 address, u32 size) {
    const std::scoped_lock guard(lock);
    const auto [first, behind] =
        blocks.from(address).value_or(FirstFit::Block{stringBuffer, stringBuffer + stringBytes});
    return address >= first && size_t(address) + size <= behind ? bytes + address : nullptr;
}

}  // namespace platform::iop::io_memory
