#include "render/vu/catalogue.h"

#include "platform/memory.h"
#include "render/vu/programs.h"

namespace corvanta::vu {
namespace {

constexpr Layout defaultLayout{defaultEntries}, lineLayout{lineEntries}, skinLayout{skinEntries},
    specularLayout{specularEntries}, envMapLayout{envMapEntries};
constexpr Layout billboardLayout{.entries = billboardEntries, .vertexLoop = 19};
constexpr Layout sphericalLayout{.entries = sphericalEntries, .vertexLoop = 26, .tags = 27};
constexpr Layout raindropLayout{.entries = raindropEntries, .vertexLoop = 10};
constexpr Layout crowdLayout{.entries = crowdEntries, .vertexLoop = 25, .tags = crowdTags};
constexpr Layout shadowLayout{.entries = shadowEntries, .vertexLoop = 19};

template <const Layout& layout, void (*drawChunk)(Vu1&, Loop)>
constexpr platform::Vu1Program native(u32 id) {
    return {id, [](Vu1& unit, u32 entry) { callEntry(unit, layout, entry); },
            [](Vu1& unit) {
                // Most chunks run through the same loop as the previous one.
                static constinit thread_local u32 known = 0;
                static constinit thread_local std::optional<Loop> loop;
                if (const u32 entry = unit.memory[layout.vertexLoop].word[0]; entry != known) {
                    loop = selectedLoop(unit, layout);
                    known = entry;
                }
                if (loop)
                    drawChunk(unit, *loop);
            }};
}

void passOverChunk(Vu1&, Loop) {}

struct CatalogueEntry {
    platform::Vu1Program program;
    u32 instructions;  // in its microcode; they determine the size of the upload
};
constexpr CatalogueEntry catalogue[programCount] = {
    {native<defaultLayout, drawModelChunk>(3049423235), 1620},
    {native<lineLayout, drawLineChunk>(4139917699), 868},
    {native<billboardLayout, drawBillboardChunk>(1034405251), 428},
    {native<sphericalLayout, drawSphericalChunk>(2070318211), 726},
    {native<raindropLayout, drawRaindropChunk>(1817857411), 128},
    {native<skinLayout, drawSkinChunk>(4140433795), 1871},
    {native<specularLayout, drawSpecularChunk>(1824981379), 1051},
    {native<crowdLayout, drawCrowdChunk>(3984671107), 783},
    {native<envMapLayout, drawEnvMapChunk>(3673571715), 1028},
    {native<shadowLayout, passOverChunk>(3676122499), 505},
};

constexpr u32 uploadSize = 940;  // quadwords of the longest upload

// The unit learns of the programs when a packet is first asked for, which is always before a program is sent.
struct Uploads {
    Quadword packets[programCount][uploadSize];

    Uploads() {
        for (int i = 0; i < programCount; i++) {
            platform::writeVu1Upload(packets[i], catalogue[i].program.id, catalogue[i].instructions);
            platform::registerVu1Program(catalogue[i].program);
        }
    }
};
platform::memory::DeviceStatic<Uploads> uploads;

}  // namespace

const Quadword* uploadPacket(Program program) { return uploads->packets[int(program)]; }

const platform::Vu1Program& nativeProgram(Program program) { return catalogue[int(program)].program; }

}  // namespace corvanta::vu
