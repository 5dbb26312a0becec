#include "render/vu/vu_code_manager.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "platform/graphics.h"
#include "platform/memory.h"
#include "platform/packets.h"

namespace corvanta {

namespace {

// An upload packet begins with a tag, a NOP and the code that names the program's size and place.
u32& uploadCode(Quadword* packet) { return packet[1].word[1]; }

struct DotProductUpload {
    static constexpr u32 instructions = 49, quadwords = (1 + instructions) / 2;

    DotProductUpload() {
        packet[0] = platform::dma::tag(platform::dma::cnt | quadwords);
        uploadCode(packet) = platform::vif::mpg(instructions, 0);
        packet[1 + quadwords] = platform::dma::tag(platform::dma::end);
    }

    Quadword packet[quadwords + 2] = {};
};
platform::memory::DeviceStatic<DotProductUpload> dotProductUpload;

}  // namespace

VuCodeManager::VuCodeManager(u16 units, std::vector<Region> freeRegions, Strategy choice)
    : capacity(units), strategy(choice), unused(std::move(freeRegions)) {}

VuCodeManager& VuCodeManager::MicroMemory() {
    static VuCodeManager manager(512);
    return manager;
}

VuCodeManager& VuCodeManager::DataMemory() {
    static VuCodeManager manager(256);
    return manager;
}

VuCodeHandle VuCodeManager::Allocate(u16 size, const char* name) {
    auto chosen = unused.end();
    for (auto each = unused.begin(); each != unused.end(); ++each)
        if (each->size >= size &&
            (chosen == unused.end() || (strategy == Strategy::BestFit && each->size < chosen->size)))
            chosen = each;
    if (size == 0 || chosen == unused.end())
        return {};

    blocks.push_back({{chosen->start, size}, name});
    chosen->start += size;
    chosen->size -= size;
    if (chosen->size == 0)
        unused.erase(chosen);
    return {this, u32(blocks.size() - 1)};
}

u16 VuCodeManager::Lock(VuCodeHandle handle) {
    blocks[handle.block].locked = true;
    return blocks[handle.block].region.start;
}

void VuCodeManager::Unlock(VuCodeHandle handle) { blocks[handle.block].locked = false; }

u16 VuCodeManager::DumpRegionAt(u16 address) const {
    const auto print = [](Region region, const char* state, const char* name) {
        std::printf("Pos = %4.4x - %4.4x, %4.4i : %s", region.start, region.start + region.size, region.size,
                    state);
        if (name)
            std::printf("(%s)", name);
        std::printf("\n");
        return region.size;
    };
    if (const auto region = std::ranges::find(unused, address, &Region::start); region != unused.end())
        return print(*region, "Free", nullptr);
    for (const Block& block : blocks)
        if (block.region.start == address)
            return print(block.region, block.locked ? "Locked" : "Used", block.name);
    return 0;
}

void VuCodeManager::Dump() const {
    if (capacity == 0)
        std::printf("\n");
    bool inHole = false;
    for (u32 address = 0; address < capacity;) {
        const u32 size = DumpRegionAt(u16(address));
        if (size == 0 && !inHole)
            std::printf("WARNING: Hole in the memory\n");
        inHole = size == 0;
        address += std::max(size, 1u);
    }
}

VuCodeHandle VuCodeManager::LoadProgram(Quadword* packet, const char* name) {
    const u8 instructions = u8(uploadCode(packet) >> 16);
    const VuCodeHandle handle = Allocate(instructions, name);
    if (!handle) {
        Dump();
        return {};
    }
    uploadCode(packet) = platform::vif::mpg(instructions, Lock(handle));
    platform::graphics::sendVif0Chain(platform::memory::toDevice(packet));
    Unlock(handle);
    return handle;
}

u16 LoadDotProductCode() {
    static VuCodeHandle handle;
    if (!handle)
        handle = VuCodeManager::MicroMemory().LoadProgram(dotProductUpload->packet, "DotProductCode");
    return handle ? u16(uploadCode(dotProductUpload->packet)) : 0xFFFF;
}

}  // namespace corvanta
