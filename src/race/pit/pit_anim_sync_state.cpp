#include "race/pit/pit_anim_sync_state.h"

#include <algorithm>

#include "race/pit/pit_service.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

constexpr f32 fuelFlow = 12;  // litres a second

}  // namespace

void PitAnimSyncState::Start(CarLogic& servedCar) {
    End();
    if (servedCar.pitSync)
        servedCar.pitSync->End();
    car = &servedCar;
    car->pitSync = this;

    const f32 load = car->dynamics.telemetry.fuel;
    const f32 target = ServiceIncludesFuel(car->state.serviceKind) ? std::max(car->pit.planFuel, load) : load;
    block.emplace(StringRef("ServerPitAnimState").hash(),
                  ServerPitAnimState{.carNumber = car->state.carNumber,
                                     .refuelling = target > load,
                                     .stint = car->pit.comingStint,
                                     .fuelTarget = target});
}

void PitAnimSyncState::Update() {
    if (!car || car->pit.pitPhase != RaceState::InBox || !IsServedByCrew(*car))
        return;
    const ClientPitAnimState& crew = car->world.pitLane.Crew();
    const f32 now = GameClock::Time();

    if (block->refuelling && hasPassed(crew.serviceStart, now) && !hasPassed(crew.serviceDone, now)) {
        const f32 load = car->dynamics.telemetry.fuel + fuelFlow * GameClock::Step();
        car->dynamics.SetFuel(std::min(load, block->fuelTarget));
        block->refuelling = load < block->fuelTarget;
    }
    if (hasPassed(crew.releaseTime, now) && !car->pit.tyresFitted &&
        ServiceIncludesTyres(car->state.serviceKind)) {
        car->dynamics.ChangeTyres(crew.tyreType);  // nothing for -1
        car->pit.tyresFitted = 1;
    }
}

void PitAnimSyncState::End() {
    if (car)
        car->pitSync = nullptr;
    car = nullptr;
    block.reset();
}

}  // namespace corvanta
