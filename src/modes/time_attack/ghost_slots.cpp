#include "modes/time_attack/ghost_slots.h"

#include <algorithm>
#include <optional>

namespace corvanta {
namespace {

// What a selection does with one ghost.
struct GhostChoice {
    bool plays = false;
    std::optional<u32> marker;  // without one, the ghost keeps its marker
};

// Places count from 0 for the fastest. The player's own ghost is far behind them all while it is empty.
constexpr i32 noGhostPlace = 100;

GhostChoice choose(TAOptions::GhostSelection selection, i32 place, i32 own, u32 playerCount) {
    constexpr GhostChoice leftOut{false, CarLogicState::noMarker};
    switch (selection) {
        case TAOptions::AllGhosts:
            return {true, u32(place) < playerCount ? std::optional(u32(place)) : std::nullopt};
        case TAOptions::FastestAndNeighbours:
            return place == own       ? GhostChoice{true, OwnMarker}
                   : place == 0       ? GhostChoice{true, FastestMarker}
                   : place - 1 == own ? GhostChoice{true, BehindMarker}
                   : place + 1 == own ? GhostChoice{true, AheadMarker}
                                      : leftOut;
        case TAOptions::TwoAheadTwoBehind:
            if (place < own - 2)
                return leftOut;
            if (place == own || place > own + 2)
                return {};
            return {true, place < own ? AheadMarker : BehindMarker};
        default:
            return {};
    }
}

}  // namespace

i32 GhostSlots::GhostSlotOf(const Ghost* ghost) const {
    const auto found = std::ranges::find(ghosts, ghost, &std::unique_ptr<Ghost>::get);
    return found == ghosts.end() ? -1 : i32(found - ghosts.begin());
}

const Ghost* GhostSlots::Fastest() const {
    const Ghost* fastest = nullptr;
    for (const auto& ghost : ghosts)
        if (ghost->HasSamples() && (!fastest || ghost->RunTime() < fastest->RunTime()))
            fastest = ghost.get();
    return fastest;
}

const Ghost* GhostSlots::FirstPlaying() const {
    const auto found = std::ranges::find_if(ghosts, &Ghost::GetGhostCarSolid);
    return found == ghosts.end() ? nullptr : found->get();
}

void GhostSlots::SetGhostVisible(u32 slot, bool on) {
    if (slot >= Count())
        return;
    visibleMask = on ? visibleMask | 1u << slot : visibleMask & ~(1u << slot);
    if (!on && ghosts[slot]->GetGhostCarSolid())
        ghosts[slot]->DetachCar();
}

u32 GhostSlots::ChooseGhosts(TAOptions::GhostSelection selection, u32 player, u32 playerCount) {
    const auto placeOf = [this](u32 slot) {
        i32 faster = 0;
        for (u32 other = 0; other < Count(); ++other)
            faster += GhostSlotHasData(other) &&
                      std::pair(ghosts[other]->RunTime(), other) < std::pair(ghosts[slot]->RunTime(), slot);
        return faster;
    };
    const i32 own = GhostSlotHasData(player) ? placeOf(player) : noGhostPlace;

    u32 chosen = 0;
    for (u32 slot = 0; slot < Count(); ++slot) {
        if (!GhostSlotHasData(slot))
            continue;
        const auto [plays, marker] = choose(selection, placeOf(slot), own, playerCount);
        chosen |= u32(plays) << slot;
        if (marker)
            ghosts[slot]->ghostCar.SetMarker(*marker);
    }
    return chosen;
}

void GhostSlots::ArmGhosts(u32 chosen) {
    for (u32 slot = 0; slot < Count(); ++slot)
        ghosts[slot]->Arm(IsGhostVisible(slot) && chosen >> slot & 1);
}

}  // namespace corvanta
