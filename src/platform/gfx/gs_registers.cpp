#include "platform/gfx/gs_registers.h"

#include <cstdio>

#include "platform/gfx/colour_table.h"
#include "platform/gfx/first_time.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/register_log.h"
#include "platform/gfx/vertex_queue.h"
#include "platform/gs_values.h"

namespace platform::gs {
namespace {

constinit u64 values[128] = {};
constinit DrawState registers;
constinit bool stateIsOld = false;

void set(u32 number, u64 value) {
    if (values[number] == value)
        return;
    values[number] = value;
    stateIsOld = true;
}

constinit FirstTime firstTime;  // for each register

void expect(u64 only, u32 number, u64 value) {
    if (value != only && firstTime(number))
        std::printf("GS: register 0x%02X has no effect, 0x%016llX was written\n", number,
                    static_cast<unsigned long long>(value));
}

}  // namespace

const DrawState& drawState() {
    if (!stateIsOld)
        return registers;
    stateIsOld = false;
    const u32 second = Prim::context.of(values[PRIM]);
    const auto ofContext = [=](u32 number) { return values[number + second]; };
    DrawState next;
    next.number = registers.number;
    next.prim = u32(values[PRIM] & Prim::flags.mask());
    next.context = {.tex0 = ofContext(TEX0_1),
                    .tex1 = ofContext(TEX1_1),
                    .miptbp1 = ofContext(MIPTBP1_1),
                    .miptbp2 = ofContext(MIPTBP2_1),
                    .clamp = ofContext(CLAMP_1),
                    .xyoffset = ofContext(XYOFFSET_1),
                    .scissor = ofContext(SCISSOR_1),
                    .alpha = ofContext(ALPHA_1),
                    .test = ofContext(TEST_1),
                    .frame = ofContext(FRAME_1),
                    .zbuf = ofContext(ZBUF_1)};
    next.texa = values[TEXA];
    next.fogcol = values[FOGCOL];
    next.colclamp = values[COLCLAMP];
    if (next != registers) {
        next.number++;
        registers = next;
    }
    return registers;
}

void writeRegister(u32 path, u32 number, u64 value) {
    if (register_log::isOn())
        register_log::add(path, number, value);
    switch (number) {
        case PRIM:
            startPrimitives(Prim::type.of(value));
            return set(PRIM, value);
        case RGBAQ:
            return takeColour(value);
        case ST:
            return takeTexture(value);
        case UV:
            return takeTexel(value);
        case XYZF2:
        case XYZF3:
            return enterFoggedVertex(value, number == XYZF2);
        case XYZ2:
        case XYZ3:
            return enterVertex(value, number == XYZ2);
        case TEX0_1:
        case TEX0_2:
            loadColourTable(value);
            return set(number, value);
        case CLAMP_1:
        case CLAMP_2:
        case TEX1_1:
        case TEX1_2:
        case XYOFFSET_1:
        case XYOFFSET_2:
        case MIPTBP1_1:
        case MIPTBP1_2:
        case MIPTBP2_1:
        case MIPTBP2_2:
        case TEXA:
        case FOGCOL:
        case SCISSOR_1:
        case SCISSOR_2:
        case ALPHA_1:
        case ALPHA_2:
        case COLCLAMP:
        case TEST_1:
        case TEST_2:
        case FRAME_1:
        case FRAME_2:
        case ZBUF_1:
        case ZBUF_2:
            return set(number, value);
        case BITBLTBUF:
        case TRXPOS:
        case TRXREG:
            values[number] = value;
            return;
        case TRXDIR:
            if ((value & 3) == 0)
                startTransfer(values[BITBLTBUF], values[TRXPOS], values[TRXREG]);
            else if (firstTime(number))
                std::printf("GS: pictures move into drawing memory only, not in direction %u\n",
                            u32(value & 3));
            return;
        case PRMODECONT:
            return expect(1, number, value);
        case DTHE:
        case PABE:
        case FBA_1:
        case FBA_2:
            return expect(0, number, value);
        case TEXFLUSH:  // textures always follow drawing memory
        case noRegister:
            return;
        default:
            if (firstTime(number))
                std::printf("GS: there is no register 0x%02X\n", number);
    }
}

}  // namespace platform::gs
