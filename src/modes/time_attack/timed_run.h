#pragma once

#include "core/published.h"
#include "database/lap_records.h"
#include "modes/time_attack/ta_options.h"
#include "race/car/car_logic.h"
#include "world/server_blocks.h"

namespace corvanta {

// A run against the clock: an out lap, and then timed laps. A spoiled run is driven to its end, but leaves no
// record and no ghost. This class counts and judges; the mode acts on it.
class TimedRun {
public:
    explicit TimedRun(const TAOptions& options) : rules(options) {}

    void Begin(CarLogic& runner);  // on its out lap
    void BeginTimedLaps() { flags.onOutLap = false; }
    void AddLap(const LapTimes& lap);
    void Spoil();
    void End() { car = nullptr; }  // from now on the car sets no time

    bool IsOver() const { return !car; }  // also before the first run
    bool IsOf(const CarLogic& other) const { return car == &other; }
    bool IsOnOutLap() const { return flags.onOutLap; }
    bool IsSpoiled() const { return isSpoiled; }
    bool HasAllLaps() const { return lapsDone == rules.lapsPerRun; }
    LapRecord Record() const;  // of the laps so far, with the last one's splits

    // What may happen to the car. Not to be asked once the run is over.
    bool BreaksTrackRule(bool isHumanDriven);  // once a step
    bool NeedsRecovery() const;
    bool EndsByDamage() const { return rules.endOnDamage && car->dynamics.telemetry.parts != AllParts; }

private:
    const TAOptions& rules;
    CarLogic* car = nullptr;
    bool isSpoiled = false;
    u32 lapsDone = 0;
    f32 time = 0;          // s, of the laps so far
    f32 offTrackTime = 0;  // s, in this run; by the strict rule, since the car last left the track
    Published<ModeFlags> flags;
};

}  // namespace corvanta
