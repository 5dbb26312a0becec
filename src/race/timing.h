#pragma once

#include <vector>

#include "race/lap_times.h"

namespace corvanta {

class CarLogic;
class RaceWorld;
struct RacingLinePlace;

// The timekeeper. Each car's tracking reports how the car has moved in a step. Timing finds the lines that
// the car has crossed, takes the times in the order of the crossings, and tells the mode of each lap.
class Timing {
public:
    explicit Timing(RaceWorld& raceWorld);

    void AddCrossings(CarLogic& car, int fromPoint,
                      RacingLinePlace to);  // where it was before the step, and is now
    void HandleCrossings();

    // In laps, for the order of the race. While the crossings of a step are handled, a car that has crossed
    // the finish line counts as just before it while its crossing waits, and as on it while its crossing is
    // handled.
    f64 DistanceForOrder(const CarLogic& car) const;

    void NoteLineCrossing(CarLogic& car, int line, f32 time);
    void RecordLapTime(CarLogic& car, const LapTimes& lap);  // a valid lap, for the car's and session's best

private:
    struct Crossing {
        CarLogic* car;
        int line;
        bool isForward;
        f32 beyond;  // the share of the step after the crossing
    };

    void OnTimingLine(CarLogic& car, int line, f32 time);
    void TakeSplitTime(CarLogic& car, int line, f32 time);
    void TakeLapTime(CarLogic& car, f32 time);
    void CompleteLap(CarLogic& car, f32 time);

    RaceWorld& world;
    std::vector<Crossing> crossings;        // of this step and not yet handled, the latest first
    const CarLogic* crossingCar = nullptr;  // the car whose crossing of the finish line is being handled
};

}  // namespace corvanta
