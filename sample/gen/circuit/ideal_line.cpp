#include "sample/gen/circuit/ideal_line.h"

#include <algorithm>
#include <cmath>

namespace corvanta::samplegen {

// Points on the normals of the centre line are drawn to where the line bends least, first in long strides,
// which shape the straights, then in short ones, which smooth the bends.
IdealLine::IdealLine(const CentreLine& centreLine) {
    constexpr f64 pointDistance = 3, room = 5.6;  // to either side
    constexpr int strides[] = {20, 14, 10, 7, 5, 3, 2, 1}, rounds = 150;

    const int count = int(std::lround(centreLine.length() / pointDistance));
    step = centreLine.length() / count;
    offsets.resize(count);
    std::vector<Place> centre;
    for (int i = 0; i < count; i++)
        centre.push_back(centreLine.at(i * step));

    std::vector<Place> line = centre;
    for (const int stride : strides)
        for (int round = 0; round < rounds; round++)
            for (int i = 0; i < count; i++) {
                const auto neighbour = [&](int strideCount) -> const Place& {
                    return line[(i + strideCount * stride + count) % count];
                };
                const Place &back = neighbour(-1), &on = neighbour(1);
                const Place &farBack = neighbour(-2), &farOn = neighbour(2);
                const f64 x = (4 * (back.x + on.x) - farBack.x - farOn.x) / 6 - centre[i].x;
                const f64 z = (4 * (back.z + on.z) - farBack.z - farOn.z) / 6 - centre[i].z;
                const f64 toTheRight = x * std::cos(centre[i].heading) - z * std::sin(centre[i].heading);
                offsets[i] = std::clamp(toTheRight, -room, room);
                line[i] = centre[i].beside(offsets[i]);
            }
}

// A cubic curve through the four offsets around the station.
f64 IdealLine::offset(f64 station) const {
    const int count = int(offsets.size());
    const f64 place = station / step, t = place - std::floor(place);
    const int first = (int(std::floor(place)) % count + count) % count;
    const f64 a = offsets[(first + count - 1) % count], b = offsets[first];
    const f64 c = offsets[(first + 1) % count], d = offsets[(first + 2) % count];
    return b + t / 2 * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

}  // namespace corvanta::samplegen
