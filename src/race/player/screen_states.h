#pragma once

#include "race/pit/pit_anim_sync_state.h"
#include "race/player/game_state.h"

namespace corvanta {

// "LeavingGarage": the player's car drives out of its garage, and races on when the state ends.
class SyncStateA : public InputState {
public:
    explicit SyncStateA(PlayerDriver& player) : InputState("LeavingGarage", player) {}

    void Enter(f32 time) override;
};

// "pitMenu": the crew serves the player's car.
class PitMenuState : public InputState {
public:
    explicit PitMenuState(PlayerDriver& player) : InputState("pitMenu", player) {}

    void Enter(f32 time) override;
    void Exit() override;

private:
    PitAnimSyncState service;
};

// "GhostWatch": the player watches his ghosts until the mode pops the state.
class GhostWatchState : public InputState {
public:
    explicit GhostWatchState(PlayerDriver& player) : InputState("GhostWatch", player) {}

private:
    void Run(u32 pressed) override;
};

}  // namespace corvanta
