#pragma once

#include <memory>
#include <vector>

#include "modes/time_attack/ta_options.h"
#include "race/replay/ghost.h"

namespace corvanta {

// The symbols over ghost cars. A lower marker is the ghost's place among the fastest.
enum GhostMarker : u32 { AheadMarker = 4, BehindMarker, FastestMarker, OwnMarker };

// The ghosts of a time attack: first the players' own, then the loaded ones, then those of other machines.
class GhostSlots {
public:
    static constexpr u32 maxGhosts = 15;

    void Add(std::unique_ptr<Ghost> ghost) { ghosts.push_back(std::move(ghost)); }
    u32 Count() const { return u32(ghosts.size()); }
    Ghost* GetGhostSlot(u32 slot) const { return slot < Count() ? ghosts[slot].get() : nullptr; }
    i32 GhostSlotOf(const Ghost* ghost) const;  // -1 if it has none
    bool GhostSlotHasData(u32 slot) const { return slot < Count() && ghosts[slot]->HasSamples(); }
    bool HasGhostData() const { return Fastest(); }
    const Ghost* Fastest() const;       // null while none has samples
    const Ghost* FirstPlaying() const;  // null while none plays

    // A hidden ghost is not played, even when it is chosen.
    bool IsGhostVisible(u32 slot) const { return slot < maxGhosts && visibleMask >> slot & 1; }
    void SetGhostVisible(u32 slot, bool on);  // hiding it ends its playback
    void SetAllGhostsVisible(bool on) { visibleMask = on ? ~0u : 0; }

    // Returns a bit for each slot that is to play in this player's run, and sets the markers.
    u32 ChooseGhosts(TAOptions::GhostSelection selection, u32 player, u32 playerCount);
    void ArmGhosts(u32 chosen);  // recordings and playbacks begin with the next update

    // For every ghost: ForEach(&Ghost::Stop).
    template <class... Arguments>
    void ForEach(void (Ghost::*action)(Arguments...), Arguments... arguments) {
        for (const auto& ghost : ghosts)
            (*ghost.*action)(arguments...);
    }

private:
    std::vector<std::unique_ptr<Ghost>> ghosts;
    u32 visibleMask = ~0u;
};

}  // namespace corvanta
