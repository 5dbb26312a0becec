#include <algorithm>
#include <charconv>
#include <cstdio>
#include <span>
#include <string_view>

#include "core/text/short_text.h"
#include "platform/system.h"
#include "tests/support/test_race_mode.h"

using namespace corvanta;

namespace {

struct Arguments {
    bool Take(std::string_view argument);  // false for an unknown one

    HString track = StringRef("ashdene").hash();
    int distance = 50;  // % of the full race
    int seeds = 1;
    int cars = 20;
    int car = 9;  // by its place on the grid
    int level = 3;
};

bool Arguments::Take(std::string_view argument) {
    if (constexpr std::string_view option = "--track="; argument.starts_with(option)) {
        track = StringRef(argument.data() + option.size()).hash();
        return true;
    }
    const struct {
        std::string_view name;
        int& value;
    } options[] = {{"--distance=", distance},
                   {"--seeds=", seeds},
                   {"--cars=", cars},
                   {"--car=", car},
                   {"--level=", level}};
    for (const auto& [name, value] : options)
        if (argument.starts_with(name)) {
            const char* const end = argument.data() + argument.size();
            return std::from_chars(argument.data() + name.size(), end, value).ptr == end;
        }
    return false;
}

struct Outcome {
    f32 time = 0;        // s; 0 when the car doesn't finish
    int place = 0;       // in the race
    f32 fuelPerLap = 0;  // litres
    f32 wearPerLap = 0;  // of the tyre that wears most, where 1 is all
};

// One car follows the track's plan with that many stops, and all others the plan that is advised.
Outcome race(const Arguments& arguments, u32 seed, int stops) {
    constexpr f32 longestLap = 200;  // s
    constexpr i32 measuredLaps = 3;
    const f32 distance = f32(arguments.distance) / 100;
    TestRaceMode mode({.seed = seed,
                       .cars = arguments.cars,
                       .level = arguments.level,
                       .change = [&](ServerOptions& options) {
                           options.track = arguments.track;
                           options.raceDistance = distance;
                       }});
    RaceWorld& world = mode.World();
    world.state.lapTotal = mode.LapsOfDistance();
    world.switches.strategies = 1;
    world.RandomiseTeamStrategies(distance);

    CarLogic& car = mode.Car(std::clamp(arguments.car, 1, world.state.carCount) - 1);
    PitStrategy plan{.stopCount = stops};
    for (int stop = 0; stop < stops; ++stop)
        plan.stopLaps[stop] = world.DefaultStopLap(stops - 1, stop);
    car.SetStrategy(plan);

    Outcome outcome;
    const CarDynamicsState& driving = car.dynamics.telemetry;
    const f32 fuelAtStart = driving.fuel;
    mode.Start();
    mode.RunUntil(
        [&] {
            if (car.state.laps == measuredLaps && outcome.fuelPerLap == 0) {
                outcome.fuelPerLap = (fuelAtStart - driving.fuel) / measuredLaps;
                outcome.wearPerLap = *std::ranges::max_element(driving.tyreWear) / measuredLaps;
            }
            return car.IsRaceOver();
        },
        f32(world.state.lapTotal + 1) * longestLap);
    if (car.state.raceState == RaceState::Finished) {
        const f32 lapsLost = f32(world.state.lapTotal - car.state.laps);  // a lapped car is flagged early
        outcome.time = car.outcome.time - world.raceStartTime + lapsLost * car.state.lastLap.lap;
        outcome.place = car.state.racePosition + 1;
    }
    return outcome;
}

void compare(const Arguments& arguments) {
    std::string table = "stops | mean time, s | mean place | with each seed\n";
    Outcome outcome;
    for (int stops = 0; stops <= PitStrategy::maxStops; ++stops) {
        std::string times;
        f32 sum = 0;
        int places = 0;
        for (int seed = 1; seed <= arguments.seeds; ++seed) {
            outcome = race(arguments, u32(seed), stops);
            sum += outcome.time;
            places += outcome.place;
            times += ShortText(" %.1f (%d)", outcome.time, outcome.place).text;
        }
        const f32 seeds = f32(arguments.seeds);
        table +=
            ShortText("%5d | %12.1f | %10.1f |", stops, sum / seeds, f32(places) / seeds).text + times + "\n";
    }
    std::printf("%sA lap takes %.2f l of fuel and %.1f %% of the tyres.\n", table.c_str(), outcome.fuelPerLap,
                100 * outcome.wearPerLap);
}

}  // namespace

// Races one car with none to four pit stops, and prints its times and places with each seed of the race's
// draws. The pit plans of the sample disc come from here.
int main(int count, char** words) {
    Arguments arguments;
    for (const char* word : std::span(words + 1, size_t(count - 1))) {
        if (!arguments.Take(word)) {
            std::printf(
                "pit_plans [--track=ashdene] [--distance=50] [--seeds=1] [--cars=20] [--car=9] "
                "[--level=3]\n");
            platform::system::exit(2);
        }
    }
    compare(arguments);
    platform::system::exit(0);
}
