#pragma once

#include <vector>

#include "race/lap_times.h"

namespace corvanta {

class CarLogic;
class RaceWorld;
struct RacingLinePlace;

// The timekeeper. Each car's tracking tells him how it has moved in a step; he finds the timing lines that it
// has crossed, takes the cars' times in the order in which they came, and tells the mode of each lap.
class Timing {
public:
    explicit Timing(RaceWorld& raceWorld);

    void AddCrossings(CarLogic& car, int fromPoint,
                      RacingLinePlace to);  // where it was before the step, and is now
    void HandleCrossings();

    // In laps, for the order of the race. While the crossings of a step are handled, a car that takes part in
    // them counts as standing at the line: on it when its turn has come, and else just before it.
    f64 DistanceForOrder(const CarLogic& car) const;

    void NoteLineCrossing(CarLogic& car, int line, f32 time);
    void RecordLapTime(CarLogic& car, const LapTimes& lap);  // for its best and the session's, if it is valid

private:
    struct Crossing {
        CarLogic* car;
        int line;
        bool isForward;
        f32 beyond;  // the share of the step that came after it
    };

    void OnTimingLine(CarLogic& car, int line, f32 time);
    void TakeSplitTime(CarLogic& car, int line, f32 time);
    void TakeLapTime(CarLogic& car, f32 time);
    void CompleteLap(CarLogic& car, f32 time);

    RaceWorld& world;
    std::vector<Crossing> crossings;        // of this step and not yet handled, the latest first
    const CarLogic* crossingCar = nullptr;  // whose crossing of the finish line is being handled
};

}  // namespace corvanta
