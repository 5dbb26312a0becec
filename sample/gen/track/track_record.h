#pragma once

#include "sample/gen/circuit/events.h"
#include "sample/gen/circuit/track_plan.h"

namespace corvanta::samplegen {

// What a track's record and its loading picture say of the circuit.
struct TrackFigures {
    explicit TrackFigures(const TrackPlan& plan);

    f64 lapLengthKm, lapRecord;  // km, s
    int raceLaps;
    bool isStreet;
    f64 firstSectors[2];    // shares of the lap
    f64 fuelPerLap;         // in units of 0.22 litres
    const char* brakeSize;  // that suits the circuit
    f64 tyreWearRate;       // factor
};

// The record includes the plans of the circuit's pit stops.
void writeTrackRecord(const Event& event, const TrackPlan& plan, const std::string& made);

}  // namespace corvanta::samplegen
