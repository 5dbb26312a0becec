#include "render/vu/catalogue.h"

#include "platform/memory.h"
#include "platform/vu1.h"
#include "render/vu/default_program.h"
#include "render/vu/line_program.h"

namespace corvanta::vu {
namespace {

struct CatalogueEntry {
    platform::Vu1Program program;  // without functions until it is written
    u32 instructions;              // of its microcode, which give the upload its size
};
constexpr CatalogueEntry catalogue[programCount] = {
    {{3049423235, callDefaultProgram, resumeDefaultProgram}, 1620},
    {{4139917699, callLineProgram, resumeLineProgram}, 868},
    {{1034405251, nullptr, nullptr}, 428},
    {{2070318211, nullptr, nullptr}, 726},
    {{1817857411, nullptr, nullptr}, 128},
    {{4140433795, nullptr, nullptr}, 1871},
    {{1824981379, nullptr, nullptr}, 1051},
    {{3984671107, nullptr, nullptr}, 783},
    {{3673571715, nullptr, nullptr}, 1028},
    {{3676122499, nullptr, nullptr}, 505},
};

constexpr u32 uploadSize = 940;  // quadwords of the longest

// Whoever sends a program has asked for its packet before: that is when the unit learns of the programs.
struct Uploads {
    Quadword packets[programCount][uploadSize];

    Uploads() {
        for (int i = 0; i < programCount; i++) {
            const CatalogueEntry& entry = catalogue[i];
            platform::writeVu1Upload(packets[i], entry.program.id, entry.instructions);
            if (entry.program.call)
                platform::registerVu1Program(entry.program);
        }
    }
};
platform::memory::DeviceStatic<Uploads> uploads;

}  // namespace

const Quadword* uploadPacket(Program program) { return uploads->packets[int(program)]; }

}  // namespace corvanta::vu
