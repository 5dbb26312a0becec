#pragma once

#include <optional>

#include "core/published.h"
#include "race/pit/pit_anim_state.h"

namespace corvanta {

class CarLogic;

// Serves a player's car at the pace of the animated crew: fuel flows while the hose is on, and the tyres are
// those that the crew fits.
class PitAnimSyncState {
public:
    PitAnimSyncState() = default;
    ~PitAnimSyncState() { End(); }
    PitAnimSyncState(const PitAnimSyncState&) = delete;
    PitAnimSyncState& operator=(const PitAnimSyncState&) = delete;

    void Start(CarLogic& servedCar);  // publishes "ServerPitAnimState"
    void Update();                    // every step; nothing unless the car stands in its box
    void End();                       // nothing unless it has started

private:
    std::optional<Published<ServerPitAnimState>> block;
    CarLogic* car = nullptr;
};

}  // namespace corvanta
