#pragma once

#include <optional>

#include "core/published.h"
#include "race/pit/pit_anim_state.h"

namespace corvanta {

class CarLogic;

// Serves a player's car step by step, so that he can cut the refuelling short and choose his tyres. He does
// both through the animated crew; without one the service is the same.
class PitAnimSyncState {
public:
    PitAnimSyncState() = default;
    ~PitAnimSyncState() { End(); }
    PitAnimSyncState(const PitAnimSyncState&) = delete;
    PitAnimSyncState& operator=(const PitAnimSyncState&) = delete;

    void Start(CarLogic& servedCar);  // publishes "ServerPitAnimState"
    void End();                       // does nothing unless it has started

    // While the car stands in its box.
    void Refuel();  // every step
    bool IsRefuelling() const { return block->refuelling; }
    std::optional<i32> ChosenTyres() const;  // -1: no change

private:
    const ClientPitAnimState* Crew() const;  // null without one

    std::optional<Published<ServerPitAnimState>> block;
    CarLogic* car = nullptr;
};

}  // namespace corvanta
