#pragma once

#include <initializer_list>
#include <ostream>
#include <vector>

#include "platform/graphics.h"
#include "platform/memory.h"
#include "platform/packets.h"
#include "platform/testing.h"

// Packets in main memory, and what became of them.
namespace platform::testing {

class PacketMemory {
public:
    explicit PacketMemory(u32 quadwords = 4096)
        : start(static_cast<Quadword*>(memory::allocRegion(quadwords * 16))) {}
    ~PacketMemory() { memory::freeRegion(start); }
    PacketMemory(const PacketMemory&) = delete;
    PacketMemory& operator=(const PacketMemory&) = delete;

    void add(const Quadword& next) { start[used++] = next; }
    void add(std::initializer_list<Quadword> next) {
        for (const Quadword& quadword : next)
            add(quadword);
    }
    void clear() { used = 0; }
    u32 address(u32 quadword = 0) const { return memory::toDevice(start) + quadword * 16; }
    u32 size() const { return used; }

    Quadword* const start;

private:
    u32 used = 0;
};

// The marks that a chain reports.
struct Marks {
    std::vector<u32> seen;

    bool run(u32 firstTag) {
        seen.clear();
        return graphics::runVif1Chain(
            firstTag, [](void* marks, u32 mark) { static_cast<Marks*>(marks)->seen.push_back(mark); }, this);
    }
};

// First half of a GIF tag that ends its packet.
constexpr u64 gifTag(u32 loops, u32 format, u32 descriptors) {
    return loops | 0x8000 | u64(format) << 58 | u64(descriptors & 15) << 60;
}

constexpr Quadword halves(u64 low, u64 high) {
    return {{u32(low), u32(low >> 32), u32(high), u32(high >> 32)}};
}

inline void PrintTo(const RegisterWrite& write, std::ostream* to) {
    *to << "path " << write.path << " register 0x" << std::hex << write.number << " = 0x" << write.value
        << std::dec;
}

}  // namespace platform::testing
