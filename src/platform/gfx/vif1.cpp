#include "platform/gfx/vif1.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "platform/gfx/blind.h"
#include "platform/gfx/drawing_queue.h"

namespace platform::vif1 {
namespace {

constexpr u32 unknown = ~0u;

// The size of the data after a code, in words: `fixed`, and `each` times the code's number.
struct DataSize {
    u32 fixed = unknown, each = 0;
};

constexpr std::array<DataSize, 128> dataSizes = [] {
    std::array<DataSize, 128> sizes{};
    const auto set = [&](u32 kind, u32 fixed, u32 each) { sizes[kind >> 24] = {fixed, each}; };
    for (const u32 kind : {vif::nop, vif::stcycl(0, 0), vif::offset(0), vif::base(0), vif::mark(0),
                           vif::flushe, vif::flush, vif::flusha, vif::mscal(0), vif::mscnt, vif::direct(0)})
        set(kind, 0, 0);
    set(vif::stmask, 1, 0);
    set(vif::strow, 4, 0);
    set(vif::stcol, 4, 0);
    set(vif::mpg(0, 0), 0, 2);
    set(vif::unpackV4_32(0, 0), 0, 4);
    set(vif::unpackV3_32(0, 0), 0, 3);
    set(vif::unpackV2_32(0, 0), 0, 2);
    set(vif::unpackV4_8(0, 0), 0, 1);
    return sizes;
}();

constexpr bool isDirect(u32 kind) { return (kind & 0x7F000000) == vif::direct(0); }

u32 dataWords(u32 next) {
    const u32 immediate = next & 0xFFFF, number = next >> 16 & 0xFF;
    if (isDirect(next))
        return 4 * (immediate ? immediate : 65536);
    const DataSize& size = dataSizes[next >> 24 & 127];
    return size.fixed + size.each * (number ? number : 256);
}

}  // namespace

void Run::report(u32 mark) {
    frameEnded |= mark == vif::frameMark;
    drawing::report(handler, argument, mark);
}

void Interface::useBuffer(bool theSecond) {
    second = theSecond;
    tops = (base + (second ? offset : 0)) & 1023;
}

// Hands the input buffer over to the program.
void Interface::takeBuffer(Run& run) {
    unit.top = tops;
    input = false;
    useBuffer(!second);
    run.statistics.programCalls++;
}

void Interface::perform(u32 code, const u32* data, Run& run) {
    const u32 immediate = code & 0xFFFF;
    if ((code & 0x60000000) == 0x60000000) {
        // Only the next call of the program reads the input buffer.
        const bool toBuffer = immediate & vif::toBuffer;
        input |= toBuffer;
        if (!toBuffer || !(graphics::blind || drawing::isSilent()))
            unpack(setup, code, data, unit.memory, toBuffer ? tops : 0);
        return;
    }
    switch (code & 0x7F000000) {
        case vif::stcycl(0, 0):
            setup.cycle = immediate & 0xFF;
            setup.write = immediate >> 8;
            return;
        case vif::offset(0):
            offset = immediate;
            useBuffer(false);
            return;
        case vif::base(0):
            base = immediate;
            return;
        case vif::mark(0):
            lastMark = immediate;
            return;
        case vif::mscal(0):
            takeBuffer(run);
            unit.callEntry(immediate);
            return;
        case vif::mscnt:
            takeBuffer(run);
            unit.resume();
            return;
        case vif::stmask:
            setup.mask = *data;
            return;
        case vif::strow:
            std::memcpy(setup.row, data, 16);
            return;
        case vif::stcol:
            std::memcpy(setup.column, data, 16);
            return;
        case vif::mpg(0, 0):
            if (immediate == 0)
                unit.select(*data);
            return;
    }
}

void Interface::complete(u32 code, const u32* data, Run& run) {
    perform(code, data, run);
    if (code & vif::interrupt)
        run.report(std::exchange(lastMark, 0));
}

Fault Interface::execute(const u32* words, u32 count, Run& run) {
    const u32* const end = words + count;
    while (words < end) {
        if (missing == 0) {
            const u32 next = *words++;
            if (next == vif::nop)
                continue;
            const u32 size = dataWords(next);
            if (size <= u32(end - words) && !isDirect(next)) {
                complete(next, words, run);
                words += size;
                continue;
            }
            if (size == unknown)
                return {"unknown VIF code", next};
            cutCode = next;
            missing = size;
        }
        const u32 here = std::min(missing, u32(end - words));
        if (isDirect(cutCode)) {
            if (reinterpret_cast<uintptr_t>(words) % 16 && here)
                return {"data between two quadwords for VIF code", cutCode};
            drawing::lend(2, reinterpret_cast<const Quadword*>(words), here / 4);
        } else {
            std::memcpy(cutData + collected, words, here * 4);
            collected += here;
        }
        words += here;
        missing -= here;
        if (missing == 0) {
            collected = 0;
            complete(cutCode, cutData, run);
        }
    }
    return {};
}

}  // namespace platform::vif1

bool platform::graphics::passVifCodes(const u32* words, u32 count, u32& missing) {
    const u32* const end = words + count;
    while (words < end) {
        if (missing == 0 && (missing = vif1::dataWords(*words++)) == vif1::unknown)
            return false;
        const u32 here = std::min(missing, u32(end - words));
        words += here;
        missing -= here;
    }
    return true;
}
