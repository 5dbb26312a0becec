#pragma once

#include "sample/gen/common/elements.h"

// What a race asks of the cars, by the length of a circuit's lap and the number of laps.
namespace corvanta::samplegen {

f32 fuelPerLap(f64 lapKm);                        // as a track's figures have it
std::vector<Element> pitStopPlans(int fullLaps);  // of a track's record of strategies

}  // namespace corvanta::samplegen
