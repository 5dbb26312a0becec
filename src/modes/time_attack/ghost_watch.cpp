#include "modes/time_attack/ghost_watch.h"

#include "race/car/car_logic.h"

namespace corvanta {

GhostWatch::GhostWatch(GhostSlots& ghostSlots, PlayerDriver& watchingPlayer)
    : ghosts(ghostSlots), player(watchingPlayer) {
    race.Capture();
}

void GhostWatch::Begin() {
    race.Capture();
    isOn = true;
    hadInput = player.record.inputEnabled;
    modeBefore = player.GetControlMode();

    CarLogic& ownCar = *player.ControlledCar();
    ownCar.SetSolid(false);
    ownCar.dynamics.Hold();
    player.SetInputEnabled(false);
    player.SetControlMode(ControlMode::Watching);  // a ghost has no cockpit
    player.states.PushState("GhostWatch");
    ghosts.ForEach(&Ghost::SetFrozen, true);
    ghosts.ForEach(&Ghost::RestartPlayback);
    player.SetViewedCar(&ghosts.FirstPlaying()->ghostCar);
}

void GhostWatch::Update() {
    if (!ghosts.FirstPlaying())
        ghosts.ForEach(&Ghost::RestartPlayback);
    if (!player.ViewedCar()->state.solid)
        player.SetViewedCar(&ghosts.FirstPlaying()->ghostCar);
}

void GhostWatch::End() {
    isOn = false;
    ghosts.ForEach(&Ghost::SetFrozen, false);
    race.Restore();
    player.SetInputEnabled(hadInput);
    player.SetControlMode(modeBefore);
    player.states.PopState();
    player.SetViewedCar(player.ControlledCar());
}

}  // namespace corvanta
