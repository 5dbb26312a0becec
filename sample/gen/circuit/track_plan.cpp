#include "sample/gen/circuit/track_plan.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/maths/easing.h"

namespace corvanta::samplegen {
namespace {

constexpr f64 pitLineHalfWidth = 4, sideLineHalfWidth = 2.5;
constexpr int pitLineLookAhead = 6, sideLineLookAhead = 4;

// Pit stops: two swerves lead from the lane to the box. Between them, half-way down the line, a car can wait
// beside the box before, with room for one that stands there and for those in the lane.
constexpr int boxPoint = 47, pitStopPoints = 60;
constexpr f64 swerveStarts[] = {18, 33}, swerveLength = 11;
constexpr f64 wayOutRadius = 6, wayOutAngle = 0.8;  // beyond the box the line turns back to the lane

// Garages: along the lane, round a quarter of a circle, and straight in.
constexpr f64 garageApproach = 8, garageRadius = 9;
constexpr int garagePoints = 27;

// What the car of the lap can do; m/s and m/s2.
constexpr f64 braking = 37.5, traction = 11.5, enginePower = 635, airDrag = 0.00077;

f64 mapDistance(v4f a, v4f b) { return std::hypot(a.x - b.x, a.z - b.z); }

// Stations that cut a way, given by its offsets, into pieces of equal length, as near to a metre as possible.
template <class Way>
std::vector<f64> cutEvenly(const Circuit& circuit, f64 from, f64 to, const Way& offset) {
    constexpr f64 wanted = 0.25;
    const int steps = int((to - from) / wanted);
    const f64 step = (to - from) / steps;
    std::vector<f64> lengths{0};  // up to each step
    v4f last = Spot{from, offset(from)}.on(circuit);
    for (int i = 1; i <= steps; i++) {
        const f64 station = from + i * step;
        const v4f point = Spot{station, offset(station)}.on(circuit);
        lengths.push_back(lengths.back() + mapDistance(last, point));
        last = point;
    }

    const int pieces = int(std::lround(lengths.back()));
    std::vector<f64> stations;
    for (int i = 0, next = 1; i < pieces; i++) {
        const f64 length = lengths.back() * i / pieces;
        while (lengths[next] <= length)
            next++;
        const f64 part = (length - lengths[next - 1]) / (lengths[next] - lengths[next - 1]);
        stations.push_back(from + (next - 1 + part) * step);
    }
    stations.push_back(to);
    return stations;
}

}  // namespace

TrackPlan::TrackPlan(const std::string& folder)
    : circuit(folder), ideal(circuit), things(placeThings(circuit)) {
    layRacingLine();
    layPitLine();
    layPitStops();
    layGarages();
    divideIntoSections();
    driveALap();
    showBends();
    placeEvents();
}

int TrackPlan::pointAt(const DrivenLine& line, f64 station) const {
    const auto distance = [&](f64 other) {
        return std::abs(std::remainder(other - station, circuit.line().length()));
    };
    return int(std::ranges::min_element(line.stations, {}, distance) - line.stations.begin());
}

void TrackPlan::layRacingLine() {
    const auto offset = [&](f64 station) { return ideal.offset(station); };
    DrivenLine& racing = lines.emplace_back();
    racing.line.name = "actualracingline";
    racing.inner.name = "innerline";
    racing.outer.name = "outerline";
    racing.stations = cutEvenly(circuit, 0, circuit.line().length(), offset);
    racing.stations.pop_back();  // the ring is closed
    for (const f64 station : racing.stations) {
        const f64 side = circuit.roadWidth(station) / 2, fromCentre = offset(station);
        const i32 point = i32(racing.edges.size());
        racing.line.points.push_back(Spot{station, fromCentre}.on(circuit));
        racing.inner.points.push_back(Spot{station, side}.on(circuit));
        racing.outer.points.push_back(Spot{station, -side}.on(circuit));
        racing.edges.push_back({f32(side - fromCentre), f32(-side - fromCentre), {point, point}});
    }
    keepOffWalls();
}

// Cars that pass each other take the line's edges for those of the road, so these keep a distance from walls.
void TrackPlan::keepOffWalls() {
    constexpr f32 halfCar = 0.95f;
    const f32 margin = f32(circuit.figures().wallMargin);
    for (LineEdges& edge : lines[0].edges) {
        edge.positive = std::max(edge.positive - margin, halfCar);
        edge.negative = std::min(edge.negative + margin, -halfCar);
    }
}

void TrackPlan::addSideLine(std::span<const Spot> spots, f64 halfWidth, int lookAhead) {
    const int entry = int(lines.size()) - 1;
    const std::string name = RacingLine::CurveName(entry).text;
    DrivenLine& side = lines.emplace_back();
    side.files = RacingLine::VectorFileName(entry, "").text;
    side.line.name = name;
    side.inner.name = name + "_inner";
    side.outer.name = name + "_outer";
    for (const Spot& spot : spots) {
        side.stations.push_back(spot.station);
        side.line.points.push_back(spot.on(circuit));
    }

    const std::vector<v4f>&points = side.line.points, &pitPoints = pitLine().line.points;
    for (int i = 0; i < int(points.size()); i++) {
        const v4f along = points[std::min(i + 1, int(points.size()) - 1)] - points[std::max(i - 1, 0)];
        const f32 scale = f32(halfWidth / std::hypot(along.x, along.z));
        const v4f toTheRight{along.z * scale, 0, -along.x * scale, 0};
        side.inner.points.push_back(points[i] + toTheRight);
        side.outer.points.push_back(points[i] - toTheRight);

        const auto distance = [&](v4f point) { return mapDistance(point, points[i]); };
        const auto nearest = std::ranges::min_element(pitPoints, {}, distance);
        const i32 onPitLine = std::max(1, i32(nearest - pitPoints.begin()));  // cars divide by it
        side.edges.push_back({f32(halfWidth), f32(-halfWidth), {onPitLine, onPitLine}});
    }
    side.lookAhead.assign(points.size(), lookAhead);
}

void TrackPlan::layPitLine() {
    const CircuitFigures& figures = circuit.figures();
    const auto offset = [&](f64 station) {
        return std::lerp(ideal.offset(station), circuit.pitLane(station),
                         smoothStep((station - figures.pitLineFrom) / figures.pitLineSwerve));
    };
    const f64 length = circuit.distanceAlong(figures.pitLineFrom, figures.pitLineTo);
    std::vector<Spot> spots;
    for (const f64 station : cutEvenly(circuit, figures.pitLineFrom, figures.pitLineFrom + length, offset))
        spots.push_back({station, offset(station)});
    addSideLine(spots, pitLineHalfWidth, pitLineLookAhead);
}

void TrackPlan::layPitStops() {
    for (const auto& [box, height, heading] : things["pits"]) {
        std::vector<Spot> spots;
        for (int i = 0; i <= boxPoint; i++) {
            f64 share = 0;
            for (const f64 start : swerveStarts)
                share += smoothStep((i - start) / swerveLength) / std::size(swerveStarts);
            spots.push_back(
                {box.station - boxPoint + i, std::lerp(circuit.pitLane(box.station), box.offset, share)});
        }
        for (int i = boxPoint + 1; i < pitStopPoints; i++) {
            const f64 angle = std::min((i - boxPoint - 0.5) / wayOutRadius, wayOutAngle);
            spots.push_back({spots.back().station + std::cos(angle), spots.back().offset - std::sin(angle)});
        }
        addSideLine(spots, sideLineHalfWidth, sideLineLookAhead);
    }
}

void TrackPlan::layGarages() {
    for (const auto& [garage, height, heading] : things["garage"]) {
        const f64 lane = circuit.pitLane(garage.station), turn = garageRadius * std::numbers::pi / 2;
        const f64 straight = garage.offset - lane - garageRadius, length = garageApproach + turn + straight;
        const f64 turnFrom = garage.station - garageRadius;
        std::vector<Spot> spots;
        for (int i = 0; i < garagePoints; i++) {
            const f64 inTurn = length * i / (garagePoints - 1) - garageApproach;
            const f64 angle = std::clamp(inTurn, 0.0, turn) / garageRadius;
            spots.push_back({turnFrom + std::min(inTurn, 0.0) + garageRadius * std::sin(angle),
                             lane + garageRadius * (1 - std::cos(angle)) + std::max(inTurn - turn, 0.0)});
        }
        addSideLine(spots, sideLineHalfWidth, sideLineLookAhead);
    }
}

// Cars speed up within a section when the next one is faster. A bend has two sections with the same speed, so
// that cars don't speed up before its middle, or in a slow bend before it is nearly over. Cars brake only for
// the next section, so a straight that is too short for braking after a flat-out bend belongs to that bend.
void TrackPlan::divideIntoSections() {
    constexpr f64 shortStraight = 50;  // belongs to the bend before it
    constexpr f64 slowBend = 48;       // m/s
    constexpr f64 braking = 40;        // m/s2
    const auto add = [&](f64 station, f64 speed, int turn) {
        const int start = pointAt(racingLine(), station);
        sections.push_back({start, speed, turn});
        events[racingLine().line.name][start].push_back("sector_sector" + std::to_string(sections.size()));
    };
    const std::vector<Bend>& bends = circuit.line().bends();
    for (size_t i = 0; i < bends.size(); i++) {
        const Bend& bend = bends[i];
        const int turn = bend.isRight() ? 1 : -1;
        const f64 speed = speedIn(i, circuit, ideal), next = speedIn((i + 1) % bends.size(), circuit, ideal);
        const f64 brakingWay = speed < topSpeed ? 0 : (speed * speed - next * next) / (2 * braking);
        add(bend.entry, speed, turn);
        add(std::lerp(bend.entry, bend.exit, speed < slowBend ? 0.85 : 0.5), speed, turn);
        if (bend.straight >= std::max(shortStraight, brakingWay))
            add(bend.exit, topSpeed, 0);
    }
}

// Within a section cars speed up towards a faster one.
void TrackPlan::driveALap() {
    const int count = int(racingLine().stations.size());
    speeds.resize(count);
    for (size_t i = 0; i < sections.size(); i++) {
        const Section& section = sections[i];
        const Section& next = sections[(i + 1) % sections.size()];
        const int length = (next.start - section.start + count) % count;
        for (int point = 0; point < length; point++)
            speeds[(section.start + point) % count] =
                std::lerp(section.speed, std::max(section.speed, next.speed), f64(point) / length);
    }
    for (int i = 0; i < 2 * count; i++) {
        const f64 speed = speeds[i % count];
        const f64 gain = std::min(traction, enginePower / speed - airDrag * speed * speed);
        f64& next = speeds[(i + 1) % count];
        next = std::min(next, std::sqrt(speed * speed + 2 * gain));
    }
    for (int i = 2 * count; i > 0; i--) {
        const f64 speed = speeds[i % count];
        f64& before = speeds[(i - 1) % count];
        before = std::min(before, std::sqrt(speed * speed + 2 * braking));
    }
    for (const f64 speed : speeds)
        lines[0].lookAhead.push_back(
            int(std::clamp(std::round(speed / 4), circuit.figures().leastLookAhead, 8.0)));
}

f64 TrackPlan::timeBetween(f64 from, f64 to) const {
    const std::vector<v4f>& points = racingLine().line.points;
    const size_t end = size_t(pointAt(racingLine(), to));
    size_t point = size_t(pointAt(racingLine(), from));
    f64 time = 0;
    do {
        const size_t next = (point + 1) % points.size();
        time += mapDistance(points[point], points[next]) / speeds[point];
        point = next;
    } while (point != end);
    return time;
}

// A bend's sign on the screen ends before the next one begins.
void TrackPlan::showBends() {
    constexpr f64 ahead = 40;
    const std::vector<Bend>& bends = circuit.line().bends();
    for (size_t i = 0; i < bends.size(); i++) {
        const int start = pointAt(racingLine(), bends[i].entry - ahead);
        const int earliest = visibleBends.empty() ? 0 : visibleBends.back().end + 1;
        visibleBends.push_back({std::max(start, earliest), pointAt(racingLine(), bends[i].exit), signOf(i)});
    }
}

// The game's signs turn right from a hairpin to a fast bend and a chicane, and left in the opposite order.
int TrackPlan::signOf(size_t number) const {
    constexpr f64 mostSpeeds[] = {22, 40, 65};  // m/s, of hairpins, tight and medium bends
    constexpr f64 shortStraight = 60;
    constexpr int chicane = 4, lastSign = 9;
    const std::vector<Bend>& bends = circuit.line().bends();
    const Bend &bend = bends[number], &next = bends[(number + 1) % bends.size()];
    const f64 speed = speedIn(number, circuit, ideal);
    const bool isChicane =
        speed < mostSpeeds[1] && bend.straight < shortStraight && bend.isRight() != next.isRight();
    const int sign = isChicane ? chicane : int(std::ranges::lower_bound(mostSpeeds, speed) - mostSpeeds);
    return bend.isRight() ? sign : lastSign - sign;
}

void TrackPlan::mark(const DrivenLine& line, f64 station, const std::string& event) {
    events[line.line.name][pointAt(line, station)].push_back(event);
}

void TrackPlan::addTimingLine(f64 station, const std::string& event, const std::string& volume) {
    mark(racingLine(), station, event);
    addTimingVolume(volume, racingLine().line.points, pointAt(racingLine(), station));
}

void TrackPlan::placeEvents() {
    const CircuitFigures& figures = circuit.figures();
    addTimingLine(CircuitFigures::finish, "start_", "volumefinish");
    addTimingLine(figures.firstSplit, "intermediate_intermediate1", "volumeoneinter");
    addTimingLine(figures.secondSplit, "intermediate_intermediate2", "volumetwointer");
    for (const Row& tunnel : circuit.table("tunnels")) {
        mark(racingLine(), tunnel.number("from"), "tunnelin_tunnelin");
        mark(racingLine(), tunnel.number("to"), "tunnelout_tunnelout");
    }
    mark(pitLine(), figures.limitFrom, "pitspeedmarker1");
    mark(pitLine(), figures.limitTo, "pitspeedmarker2");
}

// A box around a point. Its sides are lines: right and left forwards, back and front from right to left.
void TrackPlan::addTimingVolume(const std::string& name, const std::vector<v4f>& points, int point) {
    constexpr f32 halfLength = 0.5f, halfWidth = 15;
    v4f ahead = points[point + 1] - points[point - 1];
    ahead *= halfLength / std::hypot(ahead.x, ahead.z);
    const v4f right = v4f{ahead.z, 0, -ahead.x, 0} * (halfWidth / halfLength), middle = points[point];
    const v4f backRight = middle - ahead + right, frontRight = middle + ahead + right;
    const v4f backLeft = middle - ahead - right, frontLeft = middle + ahead - right;
    const std::vector<v4f> sides[] = {
        {backRight, frontRight}, {backLeft, frontLeft}, {backRight, backLeft}, {frontRight, frontLeft}};
    for (int i = 0; i < 4; i++)
        timingVolumes.push_back({name + std::to_string(i + 1), sides[i]});
}

}  // namespace corvanta::samplegen
