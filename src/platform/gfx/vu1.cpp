#include "platform/vu1.h"

#include <algorithm>
#include <cstdio>
#include <type_traits>

#include "platform/gfx/blind.h"
#include "platform/gfx/drawing_queue.h"
#include "platform/gfx/first_time.h"
#include "platform/gfx/gif.h"
#include "platform/gfx/vu1_programs.h"
#include "platform/graphics.h"
#include "platform/host_heap.h"
#include "platform/packets.h"
#include "platform/testing.h"

namespace platform {
namespace {

constinit HostVector<Vu1Program> programs;

}  // namespace

void ProgrammedVu1::select(u32 id) {
    const auto program =
        std::find_if(programs.begin(), programs.end(), [=](const Vu1Program& p) { return p.id == id; });
    selected = program == programs.end() ? Vu1Program{} : *program;
    static FirstTime firstTime;
    if (program == programs.end() && firstTime(id))
        std::printf("VU1: there is no program %u\n", id);
}

void ProgrammedVu1::callEntry(u32 entry) {
    if (selected.call && !graphics::blind)
        selected.call(*this, entry);
}

void ProgrammedVu1::resume() {
    if (selected.resume && !graphics::blind && !drawing::isSilent())
        selected.resume(*this);
}

void Vu1::kick(u32 address) {
    if (drawing::isSilent())
        return;
    constexpr u32 size = std::extent_v<decltype(memory)>;
    address %= size;
    const auto quadwordAt = [&](u32 place) -> const Quadword& { return memory[(address + place) % size]; };
    u32 count = 0;
    for (bool last = false; !last && count < size;) {
        const Quadword& tag = quadwordAt(count);
        count += 1 + gs::tagQuadwords(tag);
        last = gif::Tag::last.of(tag.half[0]);
    }
    const u32 sent = std::min(count, size), beforeEnd = std::min(sent, size - address);
    drawing::send(1, memory + address, beforeEnd);
    drawing::send(1, memory, sent - beforeEnd);
    if (count > size)
        drawing::resetPath(1);  // its tag asks for more than the memory holds
}

void Vu1::kick(const Quadword* packet, u32 count) { drawing::send(1, packet, count); }

void registerVu1Program(const Vu1Program& program) {
    graphics::awaitChain();
    programs.push_back(program);
}

// The packet has the form of an upload of microcode: VIF codes and blocks of instructions. Only the first
// instruction of each block has a meaning.
u32 writeVu1Upload(Quadword* packet, u32 id, u32 instructions) {
    constexpr u32 blockSize = 256;
    u32* const words = packet->word;
    u32 used = 2;
    for (u32 first = 0; first < instructions; first += blockSize) {
        const u32 count = std::min(blockSize, instructions - first);
        words[used++] = vif::nop;
        words[used++] = vif::mpg(count, first);
        std::fill_n(words + used, 2 * count, 0);
        words[used] = id;
        words[used + 1] = first / blockSize;
        used += 2 * count;
    }
    while (used % 4)
        words[used++] = vif::nop;
    words[0] = dma::ret | (used / 4 - 1);
    words[1] = 0;
    return used / 4;
}

}  // namespace platform
