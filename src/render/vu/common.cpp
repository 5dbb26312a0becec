#include "render/vu/common.h"

#include <algorithm>

namespace corvanta::vu {
namespace {

// The second register of the chunk is a TEX1. Its K is the texture's, to which the view adds its own share. A
// damaged packet may have left any numbers in the view's place.
void fitTextureLevels(Vu1& unit) {
    const Quadword& view = unit.memory[textureLevels];
    u32& field = unit.in(2).word[1];
    const i64 own = i32(field << 20) >> 20;
    const i64 least = i32(view.word[2]), greatest = i32(view.word[3]);
    const i64 k = std::min(std::max(i32(view.word[1]) - own, least), greatest);
    field = (field & ~0xFFFu) | u32(k & 0xFFF);
}

void selectLoop(Vu1& unit, const Layout& layout, u32 entry) {
    const auto found = std::ranges::find(layout.entries, entry);
    if (found != layout.entries.end())
        unit.memory[layout.vertexLoop].word[0] = layout.entries[(found - layout.entries.begin()) | 1];
}

}  // namespace

void callEntry(Vu1& unit, const Layout& layout, u32 entry) {
    switch (entry) {
        case 0:  // start of the program
        case 8:  // its vertex loop stays selected
            return;
        case 4:
            fitTextureLevels(unit);
            [[fallthrough]];
        case 2:
        case 6:  // registers are passed on
            return unit.kick(unit.top);
        default:
            return selectLoop(unit, layout, entry);
    }
}

std::optional<Loop> selectedLoop(const Vu1& unit, const Layout& layout) {
    const auto found = std::ranges::find(layout.entries, unit.memory[layout.vertexLoop].word[0]);
    if (found == layout.entries.end())
        return std::nullopt;
    const int place = int(found - layout.entries.begin());
    return Loop{place / 4, place % 4 == 3, layout.tags};
}

Records::Records(const Vu1& unit, u32 headerSize, u32 recordSize, u32 claimed) {
    const u32 start = std::min(unit.top + headerSize, memorySize);
    first = unit.memory + start;
    count = std::min(claimed, (memorySize - start) / recordSize);
}

}  // namespace corvanta::vu
