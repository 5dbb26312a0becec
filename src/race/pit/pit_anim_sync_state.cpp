#include "race/pit/pit_anim_sync_state.h"

#include <algorithm>

#include "race/pit/pit_service.h"
#include "race/race_world.h"

namespace corvanta {
void PitAnimSyncState::Start(CarLogic& servedCar) {
    End();
    if (servedCar.pitSync)
        servedCar.pitSync->End();
    car = &servedCar;
    car->pitSync = this;

    const f32 load = car->dynamics.telemetry.fuel;
    const f32 target =
        ServiceIncludesFuel(car->state.serviceKind) ? std::max(car->pit.PlannedFuel(), load) : load;
    block.emplace(StringRef("ServerPitAnimState").hash(),
                  ServerPitAnimState{.carNumber = car->state.carNumber,
                                     .refuelling = target > load,
                                     .stint = car->pit.ComingStint(),
                                     .fuelTarget = target});
}

void PitAnimSyncState::Refuel() {
    if (!block->refuelling)
        return;
    const f32 load = car->dynamics.telemetry.fuel + fuelFlow * GameClock::Step();
    car->dynamics.SetFuel(std::min(load, block->fuelTarget));
    const ClientPitAnimState* const crew = Crew();
    const bool isCutShort = crew && hasPassed(crew->serviceDone, GameClock::Time());
    block->refuelling = load < block->fuelTarget && !isCutShort;
}

std::optional<i32> PitAnimSyncState::ChosenTyres() const {
    const ClientPitAnimState* const crew = Crew();
    return crew ? std::optional(crew->tyreType) : std::nullopt;
}

// The crew's record stays from one stop to the next: a release before this car arrived was another car's.
const ClientPitAnimState* PitAnimSyncState::Crew() const {
    constexpr f32 longestWait = 60;  // s, of a crew for its car
    const ClientPitAnimState& crew = car->world.pitLane.Crew();
    const f32 arrival = car->pit.PhaseTime();
    const bool isHere = crew.crewStarted != 0 && crew.crewStarted >= arrival - longestWait &&
                        (crew.releaseTime == 0 || crew.releaseTime >= arrival);
    return isHere ? &crew : nullptr;
}

void PitAnimSyncState::End() {
    if (car)
        car->pitSync = nullptr;
    car = nullptr;
    block.reset();
}

}  // namespace corvanta
