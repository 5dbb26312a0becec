#include "platform/gfx/register_log.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <utility>

#include "platform/graphics.h"
#include "platform/host_heap.h"
#include "platform/kernel/exit_hooks.h"
#include "platform/packets.h"
#include "platform/settings.h"
#include "platform/testing.h"

namespace platform::register_log {
namespace {

constinit u32 frame = 0;
constinit std::FILE* file = nullptr;
constinit bool listed = false;
constinit HostVector<testing::RegisterWrite> list;

struct Name {
    u32 number;
    const char* text;
};
#define NAME(name) \
    { gs::name, #name }
constexpr Name names[] = {NAME(PRIM),       NAME(RGBAQ),     NAME(ST),         NAME(UV),
                          NAME(XYZF2),      NAME(XYZ2),      NAME(TEX0_1),     NAME(TEX0_2),
                          NAME(CLAMP_1),    NAME(CLAMP_2),   NAME(XYZF3),      NAME(XYZ3),
                          NAME(TEX1_1),     NAME(TEX1_2),    NAME(XYOFFSET_1), NAME(XYOFFSET_2),
                          NAME(PRMODECONT), NAME(MIPTBP1_1), NAME(MIPTBP1_2),  NAME(MIPTBP2_1),
                          NAME(MIPTBP2_2),  NAME(TEXA),      NAME(FOGCOL),     NAME(TEXFLUSH),
                          NAME(SCISSOR_1),  NAME(SCISSOR_2), NAME(ALPHA_1),    NAME(ALPHA_2),
                          NAME(DTHE),       NAME(COLCLAMP),  NAME(TEST_1),     NAME(TEST_2),
                          NAME(PABE),       NAME(FBA_1),     NAME(FBA_2),      NAME(FRAME_1),
                          NAME(FRAME_2),    NAME(ZBUF_1),    NAME(ZBUF_2),     NAME(BITBLTBUF),
                          NAME(TRXPOS),     NAME(TRXREG),    NAME(TRXDIR),     {gs::noRegister, "NOP"}};
#undef NAME

void writeLine(u32 path, u32 number, u64 value) {
    const char* name = nullptr;
    for (const Name& n : names)
        if (n.number == number)
            name = n.text;
    std::fprintf(file, "%u %u ", frame, path);
    if (name)
        std::fputs(name, file);
    else
        std::fprintf(file, "0x%02X", number);
    std::fprintf(file, " %016llX\n", static_cast<unsigned long long>(value));
}

}  // namespace

constinit int state = -1;

bool start() {
    const char* const path = settings::text(settings::Key::GsLog);
    if (*path) {
        file = std::fopen(path, "we");
        if (file)
            system::atExit([] { std::fclose(std::exchange(file, nullptr)); });
        else
            std::printf("GS: can't write the register log '%s': %s\n", path, std::strerror(errno));
    }
    state = file || listed;
    return state;
}

void add(u32 path, u32 number, u64 value) {
    if (file)
        writeLine(path, number, value);
    if (listed)
        list.push_back({frame, path, number, value});
}

void countFrame() { frame++; }

}  // namespace platform::register_log

std::vector<platform::testing::RegisterWrite> platform::testing::gsRegisters() {
    using namespace register_log;
    graphics::finishDrawing();
    isOn();
    listed = true;
    state = 1;
    const std::vector<RegisterWrite> writes(list.begin(), list.end());
    list.clear();
    return writes;
}
