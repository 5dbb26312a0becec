#pragma once

#include <array>

#include "tests/support/line_follower.h"
#include "tests/support/sample_circuit.h"

namespace corvanta {

// The cars of a race, spread evenly over the racing line, which they follow by themselves.
class LappingCars {
public:
    explicit LappingCars(SampleCircuit& sampleCircuit);

    using Lap = std::array<f64, 3>;  // seconds for each sector

    struct Entry {
        Entry(const SampleCircuit& circuit, int number);

        CarDynamics car;
        LineFollower follower;
        std::array<Lap, 3> laps{};  // the first flying ones
        int linesPassed = -2;       // timing lines; the finish line at the end of the first lap is number 0
        f64 passedAt = 0;           // s, when the car passed the last of them
        f32 farthest = 0;           // from the racing line
        bool hasTouched = false, hasLeftRoad = false;

        bool HasDrivenItsLaps() const { return linesPassed == 10; }
    };

    void Step();
    bool HaveDrivenTheirLaps() const;

    std::vector<std::unique_ptr<Entry>> entries;

private:
    void TakeTime(Entry& entry, f32 from, f32 to) const;

    SampleCircuit& circuit;
    f64 time = 0;
};

}  // namespace corvanta
