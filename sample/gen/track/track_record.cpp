#include "sample/gen/track/track_record.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/circuit/map_frame.h"
#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"
#include "sample/gen/track/race_plan.h"

namespace corvanta::samplegen {
namespace {

// Replaces values by those that the circuit's own table gives.
std::vector<Element> changed(std::vector<Element> elements, const Table& table) {
    for (const Row& row : table) {
        const auto element = std::ranges::find(elements, row["element"], &Element::name);
        if (element == elements.end())
            row.fail("a track's record has no such element");
        element->text = row["value"];
    }
    return elements;
}

}  // namespace

TrackFigures::TrackFigures(const TrackPlan& plan) {
    constexpr f64 leastRaceKm = 236, bestOfPlanned = 0.98;
    lapLengthKm = std::round(f64(plan.racingLine().line.points.size()) / 10) / 100;
    raceLaps = int(std::ceil(leastRaceKm / lapLengthKm));
    const f64 known = plan.circuit.figures().lapRecord;
    const f64 lap = plan.lapTime();
    lapRecord = known > 0 ? known : std::round(lap * bestOfPlanned * 10) / 10;
    const CircuitFigures& figures = plan.circuit.figures();
    isStreet = figures.isStreet;
    firstSectors[0] = plan.timeBetween(figures.finish, figures.firstSplit) / lap;
    firstSectors[1] = plan.timeBetween(figures.firstSplit, figures.secondSplit) / lap;
    const LapDemands demands(plan);
    fuelPerLap = demands.fuel;
    brakeSize = demands.brakeSize();
    tyreWearRate = demands.wearRate(raceLaps) * figures.tyreWear;
}

void writeTrackRecord(const Event& event, const TrackPlan& plan, const std::string& made) {
    constexpr f64 easyLap = 1.146;  // against the record
    const TrackFigures figures(plan);
    const Table drivers = readTables("tables/world.txt").at("drivers");
    const Row& track = event.row;
    const std::string stem = trackStem(event.key()), folder = stem.substr(0, stem.rfind('/'));
    const std::vector<Element> elements = {
        {"race", track["race"]},
        {"trackName", track["circuit"]},
        {"location", track["place"]},
        {"firstRace", track.integer("first race")},
        {"polePosition2003", drivers[size_t(event.index + 3) % 10]["name"]},
        {"raceWinner2003", drivers[size_t(event.index) % 10]["name"]},
        {"country", track["country"]},
        {"LapRecord", figures.lapRecord},
        {"lapLengthKm", figures.lapLengthKm},
        {"laps", figures.raceLaps},
        {"PitLaneSpeedLimit", 80},
        {"pitsOnRight", true},
        {"ChangeabilityFactor", track.number("change")},
        {"AvgTemp", track.number("temperature")},
        {"BadWeatherBias", track.number("bad weather")},
        {"SkyType", track.integer("sky")},
        {"ArcadeSkyType", track.integer("arcade sky")},
        {"IllegalLapSurfaceCheck", true},
        {"StreetCircuit", figures.isStreet},
        {"SampleJumpThreshold", 60},
        {"HotseatTurnTime", 180},
        {"TimeAttackLapTime", std::round(figures.lapRecord * easyLap)},
        {"RollingStartPosition", 0},
        {"RollingStartSteer", 0},
        {"RollingStartAccelBrake", 1},
        {"model", stem},
        {"ChaseCamDistanceScale", 0.5},
        {"HasCrowdFlares", true},
        {"mapLarge", folder + "/maplarge.mip"},
        {"mapSmall", folder + "/mapsmall.mip"},
        {"mapLargeSmallScaleX", 0.3},
        {"mapLargeSmallScaleY", 0.3},
        {"mapRotation", 0},
        {"mapScaleX", MapFrame::metresPerUnit},
        {"mapScaleY", MapFrame::metresPerUnit},
        {"mapShiftX", MapFrame::shiftX},
        {"mapShiftY", MapFrame::shiftY},
    };
    writeFile(made + "/Tracks/" + event.key() + ".xml",
              record("track", event.key(), changed(elements, plan.circuit.table("record"))));
    writeFile(made + "/Strategy/" + event.key() + ".xml",
              record("racestrategy", event.key(),
                     changed(pitStopPlans(figures.raceLaps), plan.circuit.table("pit stops"))));
}

}  // namespace corvanta::samplegen
