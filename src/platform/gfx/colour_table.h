#pragma once

#include "platform/types.h"

// The table that indexed textures take their colours from, as last loaded from drawing memory.
namespace platform::gs {

struct ColourTable {
    u32 number = 0;                   // changes with every load that may bring other colours
    bool halfwords = false;           // the entries are 16-bit colours
    alignas(16) u32 entry[256] = {};  // as stored

    void colours(u32 count, u64 texa, u32* to) const;
};

void loadColourTable(u64 tex0);  // called on every write of TEX0; its CLD field says whether to load
const ColourTable& colourTable();

}  // namespace platform::gs
