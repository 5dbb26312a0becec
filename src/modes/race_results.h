#pragma once

#include "core/published.h"
#include "modes/results_block.h"

namespace corvanta {

class CarLogic;
class RaceWorld;

// The classification of a race. A car gets its entry as it takes the flag, and all the others get theirs when
// the table is completed. A second entry for a car is ignored.
class RaceResults {
public:
    explicit RaceResults(StringRef name) : table(name.hash()) {}

    void Reset();
    void AddFinisher(const CarLogic& car, f32 time);  // when it crossed the line
    void AddStillDriving(const CarLogic& car);        // projected to the end of its lap
    void AddRetired(const CarLogic& car);
    void AddDisqualified(const CarLogic& car);

    // Ends the race for all cars. AI cars that are still running are projected to the end of their lap, or to
    // the end of the race if no car has taken the flag. Players without an entry count as disqualified.
    void Complete(RaceWorld& world);
    void Sort();

    bool IsComplete() const { return complete; }
    std::span<const RaceResultEntry> Entries() const { return table.Entries(); }

private:
    void Add(const RaceResultEntry& entry);
    void TakeOffLostLaps(const RaceWorld& world);

    Published<ResultsBlock> table;
    bool complete = false;
    bool hasFinisher = false;
};

}  // namespace corvanta
