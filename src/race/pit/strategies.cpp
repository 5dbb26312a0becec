// RaceWorld: how much fuel the cars carry, which tyres they wear and when they stop.

#include <algorithm>
#include <cmath>

#include "database/track.h"
#include "physics/parameters/dynamics_database.h"
#include "race/pit/pit_service.h"
#include "race/race_world.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

constexpr f32 litresPerFuelUnit = 0.22f;

// Keeps only the stops whose laps ascend and come before the last lap.
PitStrategy cutToSense(const PitStrategy& wanted, i32 lapTotal) {
    PitStrategy plan;
    i32 last = 0;
    for (const i32 lap : std::span(wanted.stopLaps, std::clamp(wanted.stopCount, 0, PitStrategy::maxStops)))
        if (lap > last && lap < lapTotal)
            last = plan.stopLaps[plan.stopCount++] = lap;
    return plan;
}

PitStrategy shifted(PitStrategy plan, i32 laps, i32 lapTotal) {
    for (i32& lap : std::span(plan.stopLaps, plan.stopCount))
        lap = std::max(std::min(lap + laps, lapTotal - 2), 2);
    return plan;
}

// The track may still be too dry for the tyres that suit the sky.
TyreType tyresFor(WeatherKind kind, const Weather& weather) {
    const f32 wetness = kind == weather.Kind() ? weather.state.wetlevel : 1;
    if (kind == HeavyRain && AreWrongTyres(DryTyres, wetness))
        return WetTyres;
    return kind >= LightRain && wetness > 0.05f ? IntermediateTyres : DryTyres;
}

}  // namespace

f32 RaceWorld::GetFuelForLaps(i32 laps) const {
    static const TrackModel usual;
    const TrackModel* const model = DynamicsDatabase::instance().FindTrackModel(track.name.hash());
    return (model ? model : &usual)->FuelPerLap * litresPerFuelUnit * f32(laps);
}

void RaceWorld::SetCarsFuel(CarFilter filter, f32 litres) {
    for (CarLogic* car : Cars(filter))
        car->dynamics.SetFuel(litres);
}

// The track's file has laps for three distances; for any other, those of the full one are scaled.
i32 RaceWorld::DefaultStopLap(int plan, int stop) const {
    const f32 fraction = options.raceDistance;
    const f32 scale = fraction == 0.5f || fraction == 0.75f ? 1 : fraction;
    if (stop < 0 || stop >= strategy.plans[plan].count)
        return 0;
    return platform::truncToInt(std::round(f32(strategy.plans[plan].laps[stop]) * scale));
}

PitStrategy RaceWorld::DefaultStrategy() const {
    const int usual = std::clamp(strategy.DefaultStops, 0, PitStrategy::maxStops - 1);
    PitStrategy plan{.stopCount = strategy.plans[usual].count};
    for (int stop = 0; stop < plan.stopCount; ++stop)
        plan.stopLaps[stop] = DefaultStopLap(usual, stop);
    plan = cutToSense(plan, state.lapTotal);
    ComputeStrategyFuel(plan);
    return plan;
}

void RaceWorld::ComputeStrategyFuel(PitStrategy& plan) const {
    const i32 stops = std::clamp(plan.stopCount, 0, PitStrategy::maxStops);
    std::ranges::fill(plan.stintFuel, 0.0f);
    for (i32 stint = 0, from = 0; stint <= stops; ++stint) {
        const i32 to =
            stint < stops ? std::max(std::min(plan.stopLaps[stint], state.lapTotal), from) : state.lapTotal;
        plan.stintFuel[stint] = GetFuelForLaps(to - from + reserveLaps);
        from = to;
    }
}

void RaceWorld::FuelCarsForFirstStint() {
    for (CarLogic* car : cars)
        car->dynamics.SetFuel(car->pit.Strategy().stintFuel[0]);
}

// Team-mates stop on different laps, so that neither waits for the box. A player has the usual plan.
void RaceWorld::RandomiseTeamStrategies(f32 raceFraction) {
    const PitStrategy usual = DefaultStrategy();
    for (CarLogic* car : Cars(CarFilter::AI)) {
        CarLogic* const mate = car->GetTeamMate();
        if (!mate || mate->GetTeamMate() != car) {
            car->SetStrategy(usual);
        } else if (mate->IsPlayerCar() || car->Index() < mate->Index()) {
            const i32 laps =
                1 + platform::truncToInt(SeededDraw() * 4 * std::clamp(raceFraction, 0.0f, 1.0f));
            car->SetStrategy(shifted(usual, -laps, state.lapTotal));
            if (!mate->IsPlayerCar())
                mate->SetStrategy(shifted(usual, laps, state.lapTotal));
        }
    }
}

void RaceWorld::FitTyresForWeather(CarFilter filter, WeatherKind kind, i32 choice) {
    const bool hasChosen = choice >= DryTyres && choice <= WetTyres;
    for (CarLogic* car : Cars(filter))
        car->dynamics.ChangeTyres(hasChosen && car->IsPlayerCar() ? choice : tyresFor(kind, weather));
}

void CarLogic::SetStrategy(const PitStrategy& strategy) {
    PitStrategy plan = cutToSense(strategy, world.state.lapTotal);
    world.ComputeStrategyFuel(plan);
    pit.SetStrategy(plan);
    if (world.state.phase == RacePhase::NotStarted && world.switches.strategies && world.options.fuelUsage)
        dynamics.SetFuel(plan.stintFuel[0]);
}

}  // namespace corvanta
