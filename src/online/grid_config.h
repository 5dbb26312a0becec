#pragma once

#include <array>
#include <cstddef>
#include <optional>

#include "platform/types.h"

namespace corvanta {

// Who holds which car of a network race, and who is ready. The master keeps the table and sends it byte for
// byte. Calls with a slot beyond the count, or with the client `nobody`, change nothing and find nothing.
class GridConfig {
public:
    static constexpr int maxSlots = 20;
    static constexpr i32 nobody = -1;

    using Choice = std::array<u32, 2>;  // what a client sends with his claim
    static constexpr Choice noChoice = {0xFFFFFFFF, 0};

    explicit GridConfig(int count = maxSlots);

    // The client gives up any other slot. A slot that is held stays with its holder, unless it is taken by
    // force.
    void Claim(i32 client, int slot, const Choice& choice, bool force = false);
    void Release(i32 client);
    void SetPlayerFlag(i32 client, bool ready);

    int SlotCount() const { return slotCount; }
    int HeldCount() const { return heldCount; }
    i32 GetClientId(int slot) const { return At(slot).client; }
    bool IsHeld(int slot) const { return GetClientId(slot) != nobody; }
    bool IsHeldBy(i32 client, int slot) const { return client != nobody && GetClientId(slot) == client; }
    bool IsFlagged(int slot) const { return At(slot).flags & readyBit; }
    int GridPosition(int slot) const { return int(At(slot).flags & positionBits); }
    Choice GetChoice(int slot) const { return At(slot).choice; }
    std::optional<int> SlotOf(i32 client) const;
    bool AllFlagged() const { return heldCount != 0 && heldCount == readyCount; }
    int FindFreeSlot() const;  // 0 when there is none

    // Whether a table from another game fits a race of this many cars, and its counts are right.
    bool IsSound(int cars) const;

private:
    static constexpr u32 positionBits = 0x7F, readyBit = 0x80;

    struct Slot {
        i32 client = nobody;
        Choice choice = noChoice;
        u32 flags = 0;
    };
    static_assert(sizeof(Slot) == 16 && offsetof(Slot, flags) == 12);

    bool Has(int slot) const { return slot >= 0 && slot < slotCount && slot < maxSlots; }
    Slot At(int slot) const { return Has(slot) ? slots[size_t(slot)] : Slot{}; }

    std::array<Slot, maxSlots> slots;
    u8 slotCount = 0, heldCount = 0, readyCount = 0;
    [[maybe_unused]] u8 padding = 0;
    [[maybe_unused]] f32 reserved = 500;
};
static_assert(sizeof(GridConfig) == 328);

}  // namespace corvanta
