#include "online/grid_config.h"

#include <algorithm>

namespace corvanta {

GridConfig::GridConfig(int count) : slotCount(u8(std::clamp(count, 0, maxSlots))) {
    for (u32 slot = 0; slot < slotCount; ++slot)
        slots[slot].flags = slot;
}

void GridConfig::Claim(i32 client, int slot, const Choice& choice, bool force) {
    if (client == nobody || !Has(slot) || (IsHeld(slot) && !force))
        return;
    Release(GetClientId(slot));
    Release(client);
    slots[size_t(slot)].client = client;
    slots[size_t(slot)].choice = choice;
    ++heldCount;
}

void GridConfig::Release(i32 client) {
    while (const std::optional<int> slot = SlotOf(client)) {
        SetPlayerFlag(client, false);
        slots[size_t(*slot)] = {.flags = u32(GridPosition(*slot))};
        --heldCount;
    }
}

void GridConfig::SetPlayerFlag(i32 client, bool ready) {
    const std::optional<int> slot = SlotOf(client);
    if (!slot || IsFlagged(*slot) == ready)
        return;
    slots[size_t(*slot)].flags ^= readyBit;
    readyCount = u8(readyCount + (ready ? 1 : -1));
}

std::optional<int> GridConfig::SlotOf(i32 client) const {
    for (int slot = 0; Has(slot); ++slot)
        if (IsHeldBy(client, slot))
            return slot;
    return {};
}

int GridConfig::FindFreeSlot() const {
    for (int slot = 0; Has(slot); ++slot)
        if (!IsHeld(slot))
            return slot;
    return 0;
}

bool GridConfig::IsSound(int cars) const {
    if (slotCount > std::min(cars, maxSlots))
        return false;
    int held = 0, ready = 0;
    for (int slot = 0; Has(slot); ++slot) {
        if (GridPosition(slot) >= cars ||
            (IsHeld(slot) ? SlotOf(GetClientId(slot)) != slot : IsFlagged(slot)))
            return false;
        held += IsHeld(slot);
        ready += IsFlagged(slot);
    }
    return held == heldCount && ready == readyCount;
}

}  // namespace corvanta
