#include <array>
#include <charconv>
#include <cstdio>
#include <span>
#include <string_view>

#include "database/driver.h"
#include "database/track.h"
#include "platform/system.h"
#include "tests/support/ground_picture.h"
#include "tests/support/measured_race.h"

using namespace corvanta;

namespace {

struct Arguments {
    bool Take(std::string_view argument);  // false for an unknown one

    TestRaceSettings race;
    std::string map;
};

template <class Number>
bool takeNumber(std::string_view argument, std::string_view option, Number& value) {
    const char* const end = argument.data() + argument.size();
    return argument.size() > option.size() && argument.starts_with(option) &&
           std::from_chars(argument.data() + option.size(), end, value).ptr == end;
}

bool Arguments::Take(std::string_view argument) {
    if (constexpr std::string_view option = "--map="; argument.starts_with(option)) {
        map = argument.substr(option.size());
        return true;
    }
    if (constexpr std::string_view option = "--track="; argument.starts_with(option)) {
        const HString track = StringRef(argument.data() + option.size()).hash();
        race.change = [track](ServerOptions& options) { options.track = track; };
        return true;
    }
    if (argument == "--reverse") {
        race.reverse = true;
        return true;
    }
    return takeNumber(argument, "--level=", race.level) || takeNumber(argument, "--seed=", race.seed) ||
           takeNumber(argument, "--laps=", race.laps) || takeNumber(argument, "--cars=", race.cars) ||
           takeNumber(argument, "--climate=", race.climate) || takeNumber(argument, "--rate=", race.rate) ||
           takeNumber(argument, "--stop=", race.stopLap);
}

// Prints the start, and the laps and stops of all cars as they happen.
class Timekeeper {
public:
    explicit Timekeeper(const RaceWorld& raceWorld) : world(raceWorld) {}

    void Look() {  // after each step
        if (!hasStarted && world.state.raceBegun) {
            std::printf("start after %.2f s\n", world.raceStartTime - scheduled);
            hasStarted = true;
        }
        for (const CarLogic* car : world.cars) {
            TakeLap(*car, notes[car->Index()]);
            TakeStop(*car, notes[car->Index()]);
        }
    }

private:
    struct Notes {
        i32 laps = 0;
        int stepsInBox = 0;
    };

    static void TakeLap(const CarLogic& car, Notes& noted) {
        if (car.state.laps <= noted.laps)
            return;
        noted.laps = car.state.laps;
        const LapTimes& times = car.state.lastLap;
        std::printf("lap %d %s %s %.3f %.3f %.3f %.3f\n", noted.laps, car.name.text, car.GetDriverName().text,
                    times.sectors[0], times.sectors[1], times.sectors[2], times.lap);
    }

    static void TakeStop(const CarLogic& car, Notes& noted) {
        if (car.PitPhase() == RaceState::InBox) {
            ++noted.stepsInBox;
        } else if (noted.stepsInBox > 0) {
            std::printf("stop %s %s %.1f s in the box, %.1f l on board, tyres %d\n", car.name.text,
                        car.GetDriverName().text, f32(noted.stepsInBox) * GameClock::Step(),
                        car.dynamics.telemetry.fuel, car.dynamics.telemetry.compound);
            noted.stepsInBox = 0;
        }
    }

    const RaceWorld& world;
    const f32 scheduled = GameClock::Time();
    bool hasStarted = false;
    std::array<Notes, maxRaceCars> notes;
};

void printResults(const TestRaceMode& race) {
    int place = 0;
    for (const RaceResultEntry& entry : race.Results().Entries()) {
        const CarLogic& car = *race.World().GetCar(i32(entry.carNumber));
        std::printf("result %d %s %s %s %d laps %.3f s from %d\n", ++place, car.name.text,
                    car.GetDriverName().text, entry.StatusName(), entry.laps, entry.time,
                    car.state.gridSlot + 1);
    }
}

using Ways = std::array<std::vector<v4f>, maxRaceCars>;

// The loaded track from above, where the cars drove, and where they touched something or left the road.
bool drawMap(const MeasuredRace& race, const Ways& ways, const std::string& file) {
    const TrackData& track = race.World().trackData;
    constexpr Picture::Colour white{255, 255, 255}, yellow{255, 224, 0}, blue{40, 90, 255}, red{255, 0, 0},
        orange{255, 140, 0}, violet{190, 60, 220}, cyan{0, 220, 230}, pink{255, 110, 200}, black{0, 0, 0};
    GroundPicture map(*g_SodMesh, 2);
    map.DrawLine(track.curves->Find("innerline")->points, white, true);
    map.DrawLine(track.curves->Find("outerline")->points, white, true);
    for (const LineEntry& side : track.racingLines->entries)
        map.DrawLine(side.line->points, &side == track.racingLines->entries ? cyan : orange);
    for (const std::vector<v4f>& way : ways)
        map.DrawLine(way, blue);
    map.DrawLine(track.racingLine->points, yellow, true);

    const auto markAll = [&](const PositionList& places, f32 size, Picture::Colour colour) {
        for (const PositionEntry& entry : places.entries)
            map.DrawMark(entry.position, size, colour);
    };
    for (const BendRecord& section : track.racingLines->bends)
        map.DrawMark(section.own.startPoint, 3, yellow);
    for (const PositionList* const boards : track.trackside)
        markAll(*boards, 2, violet);
    markAll(*track.marshal, 2, red);
    markAll(*track.grid, 2, white);
    markAll(*track.garage, 2, orange);
    for (const Matrix& box : track.pitBoxes)
        map.DrawMark(box.r3, 2, cyan);
    for (const RacingMeasures::Incident& incident : race.measures.incidents)
        map.DrawMark(incident.position, 7, incident.kind <= RacingMeasures::Incident::Hit ? pink : black);
    return map.Write(file);
}

bool runRace(const Arguments& arguments) {
    constexpr f32 longestLap = 200;  // s

    MeasuredRace race(arguments.race);
    if (!race.IsReady())
        return false;
    const RaceWorld& world = race.World();
    std::printf("%s: %d cars, %d laps, seed %u\n", world.track.name.text, world.state.carCount,
                world.state.lapTotal, arguments.race.seed);

    race.Start();
    Timekeeper timekeeper(world);
    Ways ways;
    const bool hasEnded = race.RunUntil(
        [&] {
            timekeeper.Look();
            if (!arguments.map.empty())
                for (const CarLogic* car : world.cars)
                    ways[car->Index()].push_back(car->Position());
            return race.Results().IsComplete();
        },
        f32(world.state.lapTotal + 1) * longestLap);
    printResults(race);
    if (!hasEnded)
        std::printf("the race doesn't end\n");
    std::printf("racing: %s\n%s", race.measures.Counts().Text().c_str(),
                race.measures.ListIncidents().c_str());

    const bool isSame = race.ReplayEndsAsLive();
    std::printf("replay: %u steps, %s\n", race.Recorder().FrameCount(), isSame ? "same" : "differs");

    if (!arguments.map.empty() && !drawMap(race, ways, arguments.map)) {
        std::printf("the map can't be written\n");
        return false;
    }
    return hasEnded && isSame;
}

}  // namespace

// Lets the cars of the sample race drive it without a player, and prints what a timekeeper would. With
// --map=FILE it leaves a picture of the track there, with the paths of all cars and marks where they touched
// something (pink) or left the road (black).
int main(int count, char** words) {
    Arguments arguments;
    for (const char* word : std::span(words + 1, size_t(count - 1))) {
        if (!arguments.Take(word)) {
            std::printf(
                "test_race [--track=ashdene] [--seed=1] [--laps=5] [--cars=20] [--climate=1] [--rate=50] "
                "[--stop=LAP] "
                "[--level=1] [--reverse] [--map=FILE]\n");
            platform::system::exit(2);
        }
    }
    platform::system::exit(runRace(arguments) ? 0 : 1);
}
