#pragma once

#include <vector>

#include "sample/gen/car/mesh.h"

namespace corvanta::samplegen {

// The season's car from its cross-sections in tables/shapes.txt: body, nose, front wing and rear wing, all in
// the frame of the whole: x to the right, y up, z forwards, the origin on the ground under the centre of
// mass. The fine shapes are for nearby cars.
constexpr const char* partNames[] = {"", "nose", "fwing", "rwing"};
constexpr size_t firstWing = 2;
std::vector<Mesh> makeCar(bool fine);
std::vector<Mesh> makeClassicCar(bool fine);  // with the parts and wheels of makeCar
inline std::vector<Mesh> makeShape(bool classic, bool fine) {
    return classic ? makeClassicCar(fine) : makeCar(fine);
}

enum class Wheel { FrontLeft, FrontRight, RearRight, RearLeft };
constexpr const char* wheelNames[] = {"fl", "fr", "rr", "rl"};
v4f wheelCentre(Wheel wheel);
Mesh makeWheel(Wheel wheel, bool fine);  // around its own centre

}  // namespace corvanta::samplegen
