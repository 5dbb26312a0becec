#include "render/vu/common.h"

#include <algorithm>

namespace corvanta::vu {
namespace {

// The second register of the chunk is a TEX1: its K is the texture's, the view adds its own share.
void fitTextureLevels(Vu1& unit) {
    const Quadword& view = unit.memory[textureLevels];
    u32& field = unit.in(2).word[1];
    const i32 own = i32(field << 20) >> 20;
    const i32 least = i32(view.word[2]), greatest = i32(view.word[3]);
    const i32 k = std::min(std::max(i32(view.word[1]) - own, least), greatest);
    field = (field & ~0xFFFu) | (k & 0xFFF);
}

}  // namespace

bool callCommonEntry(Vu1& unit, u32 entry) {
    switch (entry) {
        case 0:  // start of the program
        case 8:  // its vertex loop stays selected
            return true;
        case 4:
            fitTextureLevels(unit);
            [[fallthrough]];
        case 2:
        case 6:  // registers are passed on
            unit.kick(unit.top);
            return true;
        default:
            return false;
    }
}

void selectLoop(Vu1& unit, std::span<const u16> entries, u32 entry) {
    const auto found = std::find(entries.begin(), entries.end(), entry);
    if (found != entries.end())
        unit.memory[vertexLoop].word[0] = entries[(found - entries.begin()) | 1];
}

Loop selectedLoop(const Vu1& unit, std::span<const u16> entries) {
    const auto found = std::find(entries.begin(), entries.end(), unit.memory[vertexLoop].word[0]);
    if (found == entries.end())
        return {-1, false};
    const int place = int(found - entries.begin());
    return {place / 4, place % 4 == 3};
}

}  // namespace corvanta::vu
