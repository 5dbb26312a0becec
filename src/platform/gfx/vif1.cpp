#include "platform/gfx/vif1.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "platform/gfx/blind.h"
#include "platform/gfx/drawing_queue.h"
#include "platform/gfx/unpack.h"
#include "platform/gfx/vu1_programs.h"

namespace platform::vif1 {
namespace {

struct Registers {
    UnpackSetup unpack;
    u32 base, offset;
    u32 tops;     // the input buffer that is being filled
    bool second;  // of the two buffers
    u32 mark;

    void useBuffer(bool theSecond) {
        second = theSecond;
        tops = (base + (second ? offset : 0)) & 1023;
    }
};
constinit Registers registers = {};

// The code whose data are still to come.
constinit u32 cutCode = 0;
constinit u32 missing = 0;    // words
constinit u32 collected = 0;  // words, when the data are cut
constinit u32 cutData[1024];

constexpr u32 unknown = ~0u;

// Of what follows a code: words, and words for each of its number.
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

// Hands the input buffer over to the program.
void takeBuffer(Run& run) {
    vu1::unit.top = registers.tops;
    registers.useBuffer(!registers.second);
    run.statistics.programCalls++;
}

void perform(u32 code, const u32* data, Run& run) {
    Registers& r = registers;
    const u32 immediate = code & 0xFFFF;
    if ((code & 0x60000000) == 0x60000000) {
        // Only the next call of the program reads the input buffer.
        const bool toBuffer = immediate & vif::toBuffer;
        if (!(toBuffer && graphics::blind))
            unpack(r.unpack, code, data, vu1::unit.memory, toBuffer ? r.tops : 0);
        return;
    }
    switch (code & 0x7F000000) {
        case vif::stcycl(0, 0):
            r.unpack.cycle = immediate & 0xFF;
            r.unpack.write = immediate >> 8;
            return;
        case vif::offset(0):
            r.offset = immediate;
            r.useBuffer(false);
            return;
        case vif::base(0):
            r.base = immediate;
            return;
        case vif::mark(0):
            r.mark = immediate;
            return;
        case vif::mscal(0):
            takeBuffer(run);
            vu1::call(immediate);
            return;
        case vif::mscnt:
            takeBuffer(run);
            vu1::resume();
            return;
        case vif::stmask:
            r.unpack.mask = *data;
            return;
        case vif::strow:
            std::memcpy(r.unpack.row, data, 16);
            return;
        case vif::stcol:
            std::memcpy(r.unpack.column, data, 16);
            return;
        case vif::mpg(0, 0):
            if (immediate == 0)
                vu1::select(*data);
            return;
    }
}

void complete(u32 code, const u32* data, Run& run) {
    perform(code, data, run);
    if (code & vif::interrupt)
        run.report(std::exchange(registers.mark, 0));
}

}  // namespace

void Run::report(u32 mark) {
    frameEnded |= mark == vif::frameMark;
    if (handler)
        handler(argument, mark);
}

Fault execute(const u32* words, u32 count, Run& run) {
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

void reset() { missing = collected = 0; }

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
