#pragma once

#include <string>
#include <vector>

#include "race/race_world.h"

namespace corvanta {

// How cleanly the cars of a race drive.
struct RacingCounts {
    RacingCounts& operator+=(const RacingCounts& more);
    std::string Text() const;

    int touches = 0;  // of a car or a wall: for each car, at most one a second
    int hits = 0;     // touches faster than 5 m/s
    int hitsInLapOne = 0;
    int offs = 0;        // excursions off the road, at most one in 3 s
    int recoveries = 0;  // cars put back on the track or the pit line
    int passes = 0;      // between two crossings of the finish line, after lap 1, of cars without trouble
};

// Watches a race from its start. It allocates nothing in a race of ordinary length and luck.
class RacingMeasures {
public:
    struct Incident {
        enum Kind { Touch, Hit, Off, Recovery };

        Kind kind;
        int car;  // its index
        int lap;  // from 1
        f32 time;
        v4f position;
        int lineIndex;
        Zone zone;
    };

    explicit RacingMeasures(const RaceWorld& raceWorld);

    void Observe();                            // after each step
    void NotePlacement(const CarLogic& car) {  // of a car that was moved by the test, not as a recovery
        cars[car.Index()].placements = car.tracking.placements;
    }
    RacingCounts Counts() const;

    std::string ListIncidents() const;

    std::vector<Incident> incidents;
    f64 flyingTime = 0;  // s, of all laps but the first
    int flyingLaps = 0;
    int brakings = 0;        // how often the rear light of a racing car came on
    f32 slowestGetaway = 0;  // s after the start at which the last car had reached 30 m/s

private:
    struct Lap {
        f32 end = 0;  // on the clock; 0 while the lap lasts
        bool isClean = true;
    };
    struct Watched {
        std::vector<Lap> laps;
        int lastTouch = -1;  // among the incidents
        f32 lastOff = -1000;
        bool wasOffRoad = false, wasBraking = false, hasGotAway = false;
        u32 placements = 0;
        Zone zone = Zone::Grid;
    };

    void ObservePace(const CarLogic& car, Watched& watched);
    void ObserveContact(const CarLogic& car, Watched& watched);
    void Note(Incident::Kind kind, const CarLogic& car);
    int Passes() const;

    const RaceWorld& world;
    std::vector<Watched> cars;
};

}  // namespace corvanta
