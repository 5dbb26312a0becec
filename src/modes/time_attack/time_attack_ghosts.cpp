// TimeAttackNET: ghosts that are saved, loaded and watched.

#include <cstdio>

#include "modes/time_attack/time_attack_net.h"

namespace corvanta {

// What the HUD compares with: a test's target, or else the fastest ghost.
void TimeAttackNET::SetReferenceLap() {
    if (HasTarget())
        return;
    const Ghost* const fastest = ghosts.Fastest();
    world->state.referenceLap = fastest ? fastest->Kept().times : LapTimes();
    world->state.referenceCar = fastest ? fastest->ghostCar.driverId.value : 0;
}

bool TimeAttackNET::IsGhostSlotSaveable(u32 slot) const {
    return !rules.careerTest && slot < playerCount && ghosts.GhostSlotHasData(slot);
}

bool TimeAttackNET::WriteGhostSlot(Output& stream, StringRef profile, StringRef fileName, i32 slot) {
    return IsGhostSlotSaveable(u32(slot)) &&
           ghosts.GetGhostSlot(u32(slot))->WriteToStream(stream, profile, fileName);
}

// Not during a ghost watch: its end would bring back the car of the ghost that was there before.
bool TimeAttackNET::LoadGhostSlot(Input& stream, i32 slot) {
    Ghost* const ghost = ghosts.GetGhostSlot(u32(slot));
    if (!ghost || u32(slot) < playerCount || u32(slot) >= playerCount + rules.referenceGhosts || watch.isOn) {
        std::printf("%s: no ghost can be loaded into slot %d\n", Name().text, slot);
        return false;
    }
    if (!ghost->ReadFromStream(stream))
        return false;
    SetReferenceLap();
    return true;
}

void TimeAttackNET::EnterGhostWatch() {
    if (watch.isOn || !ghosts.HasGhostData())
        return;
    PlayerDriver& player = Player();
    watch.race.Capture();
    watch.isOn = true;
    watch.hadInput = player.record.inputEnabled;
    watch.modeBefore = player.GetControlMode();

    CurrentCar().SetSolid(false);
    CurrentCar().dynamics.Hold();
    player.SetInputEnabled(false);
    player.SetControlMode(ControlMode::Watching);  // a ghost has no cockpit
    player.states.PushState("GhostWatch");
    ghosts.ForEach(&Ghost::SetFrozen, true);
    ghosts.ForEach(&Ghost::RestartPlayback);
    player.SetViewedCar(&ghosts.FirstPlaying()->ghostCar);
}

// When the last has finished, all begin again.
void TimeAttackNET::KeepGhostsPlaying() {
    if (!ghosts.FirstPlaying())
        ghosts.ForEach(&Ghost::RestartPlayback);
    if (!Player().ViewedCar()->state.solid)
        Player().SetViewedCar(&ghosts.FirstPlaying()->ghostCar);
}

void TimeAttackNET::LeaveGhostWatch() {
    if (!watch.isOn)
        return;
    PlayerDriver& player = Player();
    watch.isOn = false;
    ghosts.ForEach(&Ghost::SetFrozen, false);
    watch.race.Restore();
    player.SetInputEnabled(watch.hadInput);
    player.SetControlMode(watch.modeBefore);
    player.states.PopState();
    player.SetViewedCar(&CurrentCar());
}

}  // namespace corvanta
