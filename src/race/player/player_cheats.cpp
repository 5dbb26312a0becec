#include "race/player/player_driver.h"
#include "race/race_world.h"

namespace corvanta {

void PlayerDriver::ToggleAIControl() {
    if (record.controlFlag)
        ReleaseControl();
    else
        TakeControl();
}

void PlayerDriver::AdvanceOneLap() { car->CompleteAllLaps(1); }
void PlayerDriver::GotoLastLap() { car->GotoLastLap(); }

void PlayerDriver::SendToLastLap() {
    for (CarLogic* other : world.cars) {
        if (other->state.runningPosition <= car->state.runningPosition)
            other->GotoLastLap();
    }
}

void PlayerDriver::MakeCarPit() { car->CallIntoPits(0); }
void PlayerDriver::RetireDriver() { car->dynamics.ApplyFailure(EndOfRun); }
void PlayerDriver::DetachPieces(u32 mask) { car->dynamics.DetachPieces(mask); }

void PlayerDriver::AttachPieces(u32 mask) {
    car->ResetOntoTrack();
    car->dynamics.AttachPieces(mask);
}

void PlayerDriver::RecoverCarToRacingLine() { car->ResetOntoTrack(); }
void PlayerDriver::ApplyFailure(u32 mask) { car->dynamics.ApplyFailure(mask); }
void PlayerDriver::RepairFailures() { car->dynamics.RepairFailures(); }

}  // namespace corvanta
