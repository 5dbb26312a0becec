#pragma once

#include <vector>

#include "platform/types.h"

namespace corvanta {

class VuCodeManager;

struct VuCodeHandle {
    static constexpr u32 noBlock = 0xFFFF;

    explicit operator bool() const { return manager; }

    VuCodeManager* manager = nullptr;
    u32 block = noBlock;
};

// Allocates one memory of vector unit 0. Files name places in it, but the unit itself runs nothing here.
// Blocks are never freed.
class VuCodeManager {
public:
    enum class Strategy { FirstFit, BestFit };
    struct Region {
        u16 start, size;  // in the memory's units
    };

    explicit VuCodeManager(u16 units) : VuCodeManager(units, {{0, units}}, Strategy::FirstFit) {}
    VuCodeManager(u16 units, std::vector<Region> freeRegions, Strategy choice);

    static VuCodeManager& MicroMemory();  // of instructions
    static VuCodeManager& DataMemory();   // of quadwords

    VuCodeHandle Allocate(u16 size, const char* name);  // null without room; the name is not copied
    u16 Lock(VuCodeHandle handle);                      // gives the block's start
    void Unlock(VuCodeHandle handle);
    void Dump() const;

    // Places the program of an upload packet and sends it. Without room it prints the memory's map.
    VuCodeHandle LoadProgram(Quadword* packet, const char* name);

private:
    struct Block {
        Region region;
        const char* name;
        bool locked = false;
    };

    u16 DumpRegionAt(u16 address) const;  // the region's size; 0 when none starts there

    const u16 capacity;
    const Strategy strategy;
    std::vector<Region> unused;  // in the order of their addresses
    std::vector<Block> blocks;
};

// Places the program that shadow data is made for, once. Returns its address, or 0xFFFF without room.
u16 LoadDotProductCode();

}  // namespace corvanta
