#pragma once

#include <vector>

#include "sample/gen/circuit/centre_line.h"

namespace corvanta::samplegen {

// The line that fast cars take: the smoothest one that the road has room for.
class IdealLine {
public:
    explicit IdealLine(const CentreLine& centreLine);

    f64 offset(f64 station) const;  // from the centre line, to the right positive

private:
    f64 step;  // between two offsets
    std::vector<f64> offsets;
};

}  // namespace corvanta::samplegen
