#pragma once

#include "modes/time_attack/ghost_slots.h"
#include "race/player/player_driver.h"
#include "world/state_snapshot.h"

namespace corvanta {

// A player watches the ghosts. Afterwards the race goes on as if he hadn't.
class GhostWatch {
public:
    GhostWatch(GhostSlots& ghostSlots, PlayerDriver& watchingPlayer);  // allocates all memory that it needs

    bool IsOn() const { return isOn; }
    void Begin();   // one of the ghosts must have data
    void Update();  // when the last has finished, all begin again
    void End();

private:
    GhostSlots& ghosts;
    PlayerDriver& player;
    StateSnapshot race{ComponentRegistry::instance()};  // as it was before
    bool isOn = false;
    bool hadInput = false;
    ControlMode modeBefore = ControlMode::Driving;
};

}  // namespace corvanta
