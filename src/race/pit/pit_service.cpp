#include "race/pit/pit_service.h"

#include <algorithm>

#include "race/pit/pit_anim_sync_state.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

constexpr i32 earlyStopLaps = 3;  // a stop for another reason replaces a planned one this near

// Levels of the track's wetness. Tyres become wrong well beyond the level at which the crew would fit others.
constexpr f32 tooWetForDryTyres = 0.35f, tooDryForRainTyres = 0.1f;
constexpr f32 intermediateLevel = 0.2f, wetLevel = 0.75f;

bool lacksParts(const CarLogic& car) { return (car.dynamics.telemetry.parts & AllParts) != AllParts; }
bool hasRepairableFailure(const CarLogic& car) { return car.dynamics.telemetry.failures & ~EndOfRun; }

bool hasWrongTyres(const CarLogic& car) {
    return AreWrongTyres(car.dynamics.telemetry.compound, car.world.weather.state.wetlevel);
}

// The fuel wouldn't last for another lap after this one.
bool isLowOnFuel(const CarLogic& car) {
    const f32 lapsToNextEntry = 2 - car.state.lapFraction;
    return car.world.options.fuelUsage &&
           car.dynamics.telemetry.fuel < lapsToNextEntry * car.world.GetFuelForLaps(1);
}

// What is broken is mended first, as long as the driver has another lap for his penalty.
bool canPenaltyWait(const CarLogic& car) {
    return !(car.state.status & CarStatus::Black) && (lacksParts(car) || hasRepairableFailure(car));
}

i32 lapInProgress(const CarLogic& car) { return car.state.laps + 1; }

// Once the winner has finished, every car is on its last lap.
bool isInLastLap(const CarLogic& car) {
    const RaceWorld& world = car.world;
    return world.FinishedCount() > 0 ||
           (world.state.lapTotal > 0 && lapInProgress(car) >= world.state.lapTotal);
}

// The stint that follows a stop at the end of this lap.
i32 stintAfterStop(const CarLogic& car) {
    const PitStrategy& plan = car.pit.Strategy();
    i32 stint = car.pit.NextStop();
    if (plan.IsStopDue(stint, lapInProgress(car) + earlyStopLaps))
        ++stint;
    while (plan.IsStopDue(stint, lapInProgress(car)))  // stops that the car has missed
        ++stint;
    return stint;
}

// The fuel for a stint that starts at the end of this lap, which needn't be the lap in the strategy.
f32 fuelForStint(const CarLogic& car, i32 stint) {
    const RaceWorld& world = car.world;
    const PitStrategy& plan = car.pit.Strategy();
    if (world.state.lapTotal <= 0)
        return car.dynamics.telemetry.fuelCapacity;
    const bool endsWithStop = world.switches.strategies && stint < plan.stopCount;
    const i32 lastLap = endsWithStop ? plan.stopLaps[stint] : world.state.lapTotal;
    return world.GetFuelForLaps(lastLap - lapInProgress(car) + reserveLaps);
}

}  // namespace

bool AreWrongTyres(i32 tyres, f32 wetness) {
    return tyres == DryTyres ? wetness > tooWetForDryTyres : wetness < tooDryForRainTyres;
}

TyreType TyresForWetness(f32 wetness) {
    return wetness > wetLevel ? WetTyres : wetness > intermediateLevel ? IntermediateTyres : DryTyres;
}

bool WantsPitStop(const CarLogic& car) {
    if (isInLastLap(car))
        return false;
    const bool isPlanned =
        car.world.switches.strategies && car.pit.Strategy().IsStopDue(car.pit.NextStop(), lapInProgress(car));
    return isPlanned || lacksParts(car) || hasRepairableFailure(car) || hasWrongTyres(car) ||
           isLowOnFuel(car);
}

ServiceKind ChooseService(const CarLogic& car) {
    if (car.world.sessionKind == SessionKind::Practice)
        return ServiceKind::Garage;
    if (car.world.sessionKind == SessionKind::FlyingLaps || car.IsRaceOver())
        return ServiceKind::DriveThrough;
    if (car.conduct.penalty == CarStatus::StopAndGo && !canPenaltyWait(car))
        return ServiceKind::StopAndGo;
    if (lacksParts(car))
        return car.world.options.fuelUsage ? ServiceKind::PartsAndFuel : ServiceKind::Parts;
    if (hasRepairableFailure(car))
        return ServiceKind::Repair;
    return hasWrongTyres(car) ? ServiceKind::WeatherTyres : ServiceKind::Routine;
}

bool ServiceIncludesFuel(ServiceKind kind) {
    return ServiceIncludesTyres(kind) && kind != ServiceKind::Parts;
}
bool ServiceIncludesTyres(ServiceKind kind) {
    return kind >= ServiceKind::Parts && kind <= ServiceKind::Repair;
}
bool ServiceIncludesParts(ServiceKind kind) {
    return kind == ServiceKind::Parts || kind == ServiceKind::PartsAndFuel;
}

void PlanService(CarLogic& car) {
    const CarDynamicsState& driving = car.dynamics.telemetry;
    const ServiceKind kind = car.state.serviceKind;
    const i32 stint = ServiceIncludesTyres(kind) ? stintAfterStop(car) : car.pit.NextStop();
    const f32 wanted = ServiceIncludesFuel(kind) ? fuelForStint(car, stint) : 0;
    car.pit.PlanStop(stint, std::min(std::max(wanted, driving.fuel), driving.fuelCapacity));
}

bool IsServiceOver(const CarLogic& car) {
    const f32 seconds = stopTime(bool(car.pitSync), ServiceIncludesParts(car.state.serviceKind));
    const f32 lateness = GameClock::Step() / 2;  // sums of times are rounded: the nearest step counts
    return GameClock::Time() + lateness >= car.pit.PhaseTime() + seconds &&
           !(car.pitSync && car.pitSync->IsRefuelling());
}

void CompleteService(CarLogic& car) {
    const ServiceKind kind = car.state.serviceKind;
    CarDynamics& dynamics = car.dynamics;

    if (ServiceIncludesFuel(kind) && !car.pitSync)
        dynamics.SetFuel(std::max(car.pit.PlannedFuel(), dynamics.telemetry.fuel));
    if (ServiceIncludesTyres(kind)) {
        const std::optional<i32> chosen = car.pitSync ? car.pitSync->ChosenTyres() : std::nullopt;
        dynamics.ChangeTyres(chosen.value_or(TyresForWetness(car.world.weather.state.wetlevel)));
        if (hasRepairableFailure(car))
            dynamics.RepairFailures();
    }

    if (ServiceIncludesParts(kind))
        dynamics.ResetDamageAndTyres();
    if (kind == ServiceKind::StopAndGo && car.conduct.penalty == CarStatus::StopAndGo)
        car.conduct.penalty = 0;
    car.pit.CompleteStop();
}

}  // namespace corvanta
