// TimeAttackNET: ghosts that are saved, loaded and watched.

#include <cstdio>

#include "modes/time_attack/time_attack_net.h"

namespace corvanta {

// The HUD compares with a test's target, or else with the fastest ghost.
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
    if (!ghost || u32(slot) < playerCount || u32(slot) >= playerCount + rules.referenceGhosts ||
        watch->IsOn()) {
        std::printf("%s: no ghost can be loaded into slot %d\n", Name().text, slot);
        return false;
    }
    if (!ghost->ReadFromStream(stream))
        return false;
    SetReferenceLap();
    return true;
}

void TimeAttackNET::EnterGhostWatch() {
    if (!watch->IsOn() && ghosts.HasGhostData())
        watch->Begin();
}

void TimeAttackNET::LeaveGhostWatch() {
    if (watch->IsOn())
        watch->End();
}

}  // namespace corvanta
