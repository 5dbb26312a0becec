#pragma once

#include <vector>

#include "sample/gen/circuit/circuit.h"

namespace corvanta::samplegen {

// The line that fast cars take: the smoothest one that the road has room for.
class IdealLine {
public:
    explicit IdealLine(const Circuit& circuit);

    f64 offset(f64 station) const;  // from the centre line, to the right positive

private:
    f64 step;  // between two offsets
    std::vector<f64> offsets;
};

// m/s that the AI holds in a bend: as its table says, or as the smallest radius of the line allows.
f64 speedIn(size_t bend, const Circuit& circuit, const IdealLine& line);

}  // namespace corvanta::samplegen
