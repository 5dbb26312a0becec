#pragma once

#include <cmath>
#include <span>
#include <vector>

#include "core/maths/vector.h"
#include "sample/gen/circuit/circuit.h"

namespace corvanta {

// Twenty cars spread over the circuit, all at 90 m/s. They wander over the road and its kerbs, and each has
// eight points whose ground it wants to know: the wheels and the corners of its body.
class Traffic {
public:
    static constexpr int carCount = 20, pointsPerCar = 8, pointCount = carCount * pointsPerCar;
    static constexpr f64 step = 90 * 0.005;  // metres in a sub-step

    explicit Traffic(const samplegen::Circuit& circuit) : length(circuit.line().length()) {
        for (f64 station = 0; station < length + 2; station++)
            centre.push_back(circuit.line().at(station));
    }

    // The places of all points, car by car; then all cars move on.
    void next(std::span<v4f> points) {
        constexpr f64 besides[] = {-0.75, 0.75, 0.75, -0.75, -0.9, 0.9, 0.9, -0.9};
        constexpr f64 ahead[] = {1.7, 1.7, -1.4, -1.4, 2.8, 2.8, -2.15, -2.15};
        for (int i = 0; i < pointCount; i++) {
            const int car = i / pointsPerCar, point = i % pointsPerCar;
            const f64 station = std::fmod(travelled + ahead[point] + (car + 0.5) * length / carCount, length);
            const samplegen::Place &from = centre[size_t(station)], &to = centre[size_t(station) + 1];
            const f64 part = station - std::floor(station);
            const samplegen::Place place =
                samplegen::Place{std::lerp(from.x, to.x, part), std::lerp(from.z, to.z, part), from.heading}
                    .beside(besides[point] + 7 * std::sin(station / 60 + car));
            points[i] = {f32(place.x), 0, f32(place.z), 0};
        }
        travelled += step;
    }

private:
    f64 length, travelled = 0;
    std::vector<samplegen::Place> centre;  // of the road, metre by metre
};

}  // namespace corvanta
