#include "sample/gen/circuit/ideal_line.h"

#include <algorithm>
#include <cmath>

namespace corvanta::samplegen {
namespace {

f64 distance(const Place& a, const Place& b) { return std::hypot(b.x - a.x, b.z - a.z); }

// 1 / m, of the circle through three places; to the right positive.
f64 curvature(const Place& a, const Place& b, const Place& c) {
    const f64 product = distance(a, b) * distance(b, c) * distance(c, a);
    return product == 0 ? 0 : 2 * ((b.z - a.z) * (c.x - a.x) - (b.x - a.x) * (c.z - a.z)) / product;
}

// A closed line of points on the normals of the centre line.
class Relaxation {
public:
    Relaxation(const Circuit& circuit, int count, f64 step) : offsets(size_t(count)) {
        for (int i = 0; i < count; i++) {
            const f64 station = i * step;
            centre.push_back(circuit.line().at(station));
            rooms.push_back(roomAt(circuit, station));
        }
    }

    // Moves every `stride`-th point to where it has the mean curvature of its neighbours.
    void smooth(int stride, int rounds) {
        const int count = int(offsets.size());
        for (int round = 0; round < rounds; round++)
            for (int i = 0; i + stride <= count; i += stride) {
                const Place farBack = at(i - 2 * stride), back = at(i - stride), here = at(i),
                            on = at(i + stride), farOn = at(i + 2 * stride);
                const f64 toBack = distance(back, here), toOn = distance(here, on);
                const f64 wanted =
                    (toOn * curvature(farBack, back, here) + toBack * curvature(here, on, farOn)) /
                    (toBack + toOn);
                bendAt(i, back, on, wanted);
            }
        for (int i = 0; i < count; i += stride)
            for (int between = 1; between < stride && i + between < count; between++)
                offsets[size_t(i + between)] =
                    std::lerp(offsets[size_t(i)], offsets[wrapped(i + stride)], f64(between) / stride);
    }

    // Moves each point to where the second differences of the line's places are smallest. Such a line cuts
    // hairpins; Ashdene's is found like this.
    void shorten(int stride, int rounds) {
        std::vector<Place> line;
        for (int i = 0; i < int(offsets.size()); i++)
            line.push_back(at(i));
        for (int round = 0; round < rounds; round++)
            for (int i = 0; i < int(offsets.size()); i++) {
                const Place &back = line[wrapped(i - stride)], &on = line[wrapped(i + stride)];
                const Place &farBack = line[wrapped(i - 2 * stride)], &farOn = line[wrapped(i + 2 * stride)];
                const Place& middle = centre[size_t(i)];
                const f64 x = (4 * (back.x + on.x) - farBack.x - farOn.x) / 6 - middle.x;
                const f64 z = (4 * (back.z + on.z) - farBack.z - farOn.z) / 6 - middle.z;
                const f64 toTheRight = x * std::cos(middle.heading) - z * std::sin(middle.heading);
                offsets[size_t(i)] = std::clamp(toTheRight, rooms[size_t(i)].left, rooms[size_t(i)].right);
                line[size_t(i)] = at(i);
            }
    }

    std::vector<f64> offsets;

private:
    struct Room {
        f64 left, right;
    };

    // Beside the pits of a circuit that is driven anticlockwise, the line keeps away from where cars leave
    // them.
    static Room roomAt(const Circuit& circuit, f64 station) {
        constexpr f64 mostBesidePits = 2.5, afterBend = 50;
        const CircuitFigures& figures = circuit.figures();
        const f64 room =
            (figures.hasShortLine ? figures.roadWidth : circuit.roadWidth(station)) / 2 - figures.lineMargin;
        const bool besidePits =
            !circuit.line().isClockwise() &&
            circuit.distanceTo(figures.pitLineFrom + afterBend, figures.pitLineTo + 30, station) == 0;
        return {-room, besidePits ? std::min(room, mostBesidePits) : room};
    }

    size_t wrapped(int i) const { return size_t((i + int(offsets.size())) % int(offsets.size())); }
    Place at(int i) const { return centre[wrapped(i)].beside(offsets[wrapped(i)]); }

    void bendAt(int i, const Place& back, const Place& on, f64 wanted) {
        const Place& middle = centre[size_t(i)];
        const f64 c = std::cos(middle.heading), s = std::sin(middle.heading);
        const f64 wayX = on.x - back.x, wayZ = on.z - back.z, across = c * wayZ + s * wayX;
        if (std::abs(across) < 1e-9)
            return;
        // Between its neighbours the curvature grows evenly with the point's distance from their straight.
        const f64 straight = ((back.x - middle.x) * wayZ - (back.z - middle.z) * wayX) / across;
        constexpr f64 little = 0.001;
        const f64 growth = curvature(back, middle.beside(straight + little), on) / little;
        const f64 offset = std::abs(growth) > 1e-12 ? straight + wanted / growth : straight;
        offsets[size_t(i)] = std::clamp(offset, rooms[size_t(i)].left, rooms[size_t(i)].right);
    }

    std::vector<Place> centre;
    std::vector<Room> rooms;
};

}  // namespace

// First long strides shape the straights, then short ones smooth the bends.
IdealLine::IdealLine(const Circuit& circuit) {
    constexpr f64 pointDistance = 3;
    const f64 length = circuit.line().length();
    const int count = int(std::lround(length / pointDistance));
    step = length / count;
    Relaxation line(circuit, count, step);
    if (circuit.figures().hasShortLine) {
        for (const int stride : {20, 14, 10, 7, 5, 3, 2, 1})
            line.shorten(stride, 150);
    } else {
        for (int stride = 32; stride > 1; stride /= 2)
            line.smooth(stride, int(100 * std::sqrt(f64(stride))));
        line.smooth(1, 400);
    }
    offsets = std::move(line.offsets);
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

f64 speedIn(size_t number, const Circuit& circuit, const IdealLine& line) {
    const Row& row = circuit.table("bends")[number];
    if (row.has("speed"))
        return row.number("speed");

    constexpr f64 span = 7, gravity = 9.81, fastest = 93, slowest = 5, step = 0.1;
    const Bend& bend = circuit.line().bends()[number];
    const auto at = [&](f64 station) { return circuit.line().at(station).beside(line.offset(station)); };
    f64 tightest = 0;
    for (f64 station = bend.entry; station <= bend.exit; station++)
        tightest =
            std::max(tightest, std::abs(curvature(at(station - span), at(station), at(station + span))));

    // Downforce adds to the grip, but less than it should in very fast bends.
    const auto canHold = [&](f64 speed) {
        return speed * speed * tightest / gravity <=
               circuit.figures().bendGrip * std::min(1.6 + 0.0004 * speed * speed, 2 + 0.0161 * speed);
    };
    f64 speed = slowest;
    while (speed < fastest && canHold(speed + step))
        speed += step;
    return speed;
}

}  // namespace corvanta::samplegen
