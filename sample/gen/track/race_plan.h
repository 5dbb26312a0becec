#pragma once

#include "sample/gen/circuit/track_plan.h"
#include "sample/gen/common/elements.h"

// What a race demands of the cars.
namespace corvanta::samplegen {

// What a lap demands of a car.
struct LapDemands {
    explicit LapDemands(const TrackPlan& plan);

    f64 braking = 0;  // kJ for each kilogram and kilometre
    f64 fuel = 0;     // in units of 0.22 litres
    f64 tyres = 0;    // share of the tyre that wears most, where wear has its usual rate

    const char* brakeSize() const;
    f64 wearRate(int fullLaps) const;  // the rate at which a race takes about as many tyres on each circuit
};

std::vector<Element> pitStopPlans(int fullLaps);  // of a track's record of strategies

}  // namespace corvanta::samplegen
