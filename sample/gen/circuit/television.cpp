#include "sample/gen/circuit/television.h"

#include <algorithm>
#include <stdexcept>

#include "cameras/television/file/track_camera_record.h"
#include "core/streams/stored_values.h"
#include "sample/gen/circuit/places.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

constexpr int windowOverlap = 20;  // points
constexpr size_t zoomKeyCount = 7;
constexpr f32 farthestCar = 250;  // m

std::vector<TelevisionCamera> camerasOfTable(const Table& table) {
    const auto numberOr = [](const Row& row, const char* column, f64 usual) {
        return row.has(column) ? row.number(column) : usual;
    };
    std::vector<TelevisionCamera> cameras;
    for (const Row& row : table)
        cameras.push_back({.name = row["name"],
                           .from = row.number("from"),
                           .place = {row.number("station"), row.number("right")},
                           .height = numberOr(row, "height", TelevisionCamera::usualHeight),
                           .width = numberOr(row, "width", TelevisionCamera::usualWidth),
                           .rail = numberOr(row, "rail", 0),
                           .roll = numberOr(row, "roll", 0),
                           .group = row.has("group"),
                           .soft = row.has("soft")});
    return cameras;
}

// For how many metres of its stretch a board stands large in the picture, such as those that count down the
// distance to a bend.
f64 boardsBefore(const TelevisionCamera& camera, const Circuit& circuit, const Things& things, f64 until) {
    constexpr f64 step = 10;                                    // m
    constexpr f32 boardWidth = 1.5f;                            // m
    constexpr f32 nearestShare = 0.02f, farthestShare = 0.35f;  // of the distance to the car
    const v4f eye = camera.place.on(circuit);
    const auto isLarge = [&](v4f toBoard, v4f toCar) {
        const f32 share = dotXZ(toBoard, toCar) / dotXZ(toCar, toCar);
        return share > nearestShare && share < farthestShare &&
               lengthXZ(toBoard - toCar * share) < f32(camera.width) / 2 * share + boardWidth;
    };
    f64 seen = 0;
    for (const auto& [kind, boards] : things)
        if (kind.ends_with("positions"))
            for (const Thing& board : boards)
                for (f64 gone = 0; gone < circuit.distanceAlong(camera.from, until); gone += step)
                    if (isLarge(board.spot.on(circuit) - eye, Spot{camera.from + gone, 0}.on(circuit) - eye))
                        seen += step;
    return seen;
}

// For how many metres of its stretch the road's own barriers hide the cars, as those inside of a bend do.
f64 barriersBefore(const TelevisionCamera& camera, const Circuit& circuit, f64 until) {
    constexpr f64 step = 10, around = 300;               // m
    constexpr f64 barrierHeight = 1.1, carHeight = 0.4;  // m
    const f64 length = circuit.distanceAlong(camera.from, until);
    const v4f eye = camera.place.on(circuit, camera.height);
    std::vector<std::pair<v4f, v4f>> barriers;
    for (const int point : {0, CrossSection::pointCount - 1}) {
        const auto top = [&](f64 station) {
            return Spot{station, circuit.section(station).points[point].offset}.on(circuit, barrierHeight);
        };
        for (f64 way = -around; way < length + around; way += step)
            barriers.push_back({top(camera.from + way), top(camera.from + way + step)});
    }
    // The sight crosses the barrier on the map, and is lower there than its top.
    const auto hides = [&](const std::pair<v4f, v4f>& barrier, v4f car) {
        const v4f sight = car - eye, run = barrier.second - barrier.first, way = barrier.first - eye;
        const f32 across = sight.x * run.z - sight.z * run.x;
        const f32 share = (way.x * run.z - way.z * run.x) / across;
        const f32 along = (way.x * sight.z - way.z * sight.x) / across;
        return share > 0.01f && share < 0.99f && along >= 0 && along < 1 &&
               eye.y + sight.y * share < barrier.first.y + run.y * along;
    };
    f64 hidden = 0;
    for (f64 gone = 0; gone < length; gone += step) {
        const v4f car = Spot{camera.from + gone, 0}.on(circuit, carHeight);
        if (std::ranges::any_of(barriers, [&](const auto& barrier) { return hides(barrier, car); }))
            hidden += step;
    }
    return hidden;
}

// Moves cameras away from boards, to where the barriers hide no more than before.
void moveFromBoards(std::vector<TelevisionCamera>& cameras, const Circuit& circuit) {
    const Things things = placeThings(circuit);
    for (size_t i = 0; i < cameras.size(); i++) {
        TelevisionCamera best = cameras[i], moved = best;
        const f64 until = cameras[(i + 1) % cameras.size()].from;
        const auto boards = [&](const TelevisionCamera& camera) {
            return boardsBefore(camera, circuit, things, until);
        };
        const f64 hidden = barriersBefore(best, circuit, until);
        for (const f64 way : {10, -10, 20, -20, 30, -30}) {
            moved.place.station = cameras[i].place.station + way;
            if (boards(moved) < boards(best) && barriersBefore(moved, circuit, until) <= hidden)
                best = moved;
        }
        cameras[i] = best;
    }
}

// Puts cameras on towers from which they see the cars over the barriers.
void raiseOverBarriers(std::vector<TelevisionCamera>& cameras, const Circuit& circuit) {
    constexpr f64 worth = 20;  // m that are seen for each step up
    for (size_t i = 0; i < cameras.size(); i++) {
        TelevisionCamera best = cameras[i], raised = best;
        const auto hidden = [&](const TelevisionCamera& camera) {
            return barriersBefore(camera, circuit, cameras[(i + 1) % cameras.size()].from);
        };
        for (const f64 height : {5, 7, 9}) {
            raised.height = height;
            raised.width = std::max(cameras[i].width, height * 3);
            if (height > best.height && hidden(raised) + worth <= hidden(best))
                best = raised;
        }
        cameras[i] = best;
    }
    // While a car is still hidden, the camera before keeps it.
    constexpr f64 step = 10, longest = 60;  // m
    for (TelevisionCamera& camera : cameras)
        for (f64 way = 0; way < longest && barriersBefore(camera, circuit, camera.from + step) > 0;
             way += step)
            camera.from += step;
}

// Puts a camera at the far end of each tunnel, which sees the cars come. No other camera sees into it.
void filmTunnels(std::vector<TelevisionCamera>& cameras, const Circuit& circuit) {
    constexpr f64 shortest = 60, fromEnd = 10, fromWall = 0.6, height = 2.5;
    for (const Row& tunnel : circuit.table("tunnels")) {
        const f64 from = tunnel.number("from"), to = tunnel.number("to");
        if (to - from < shortest)
            continue;
        std::erase_if(cameras, [&](const TelevisionCamera& camera) {
            return camera.place.station > from - fromEnd && camera.place.station < to + fromEnd;
        });
        const auto next = std::ranges::find_if(
            cameras, [&](const TelevisionCamera& camera) { return camera.place.station > to; });
        if (next != cameras.end())
            next->from = to;
        const f64 station = to - fromEnd, wall = circuit.section(station).points[0].offset;
        cameras.insert(
            next, {.name = "tunnel", .from = from, .place = {station, wall + fromWall}, .height = height});
    }
}

// A camera on the outside of each bend, near its exit, and enough of them on a long straight that none is far
// from the cars.
std::vector<TelevisionCamera> camerasAtBends(const Circuit& circuit) {
    constexpr f64 nearestToNext = 100, farthestFromNext = 330, usualOffset = 11, beforeFence = 0.3;
    constexpr f64 towerHeight = 5, towerWidth = 20;  // these show the place, the other cameras the car
    constexpr f64 chicaneWidth = 18, farthestAfter = 200;
    constexpr f64 beyondFinish = 9, gridHeight = 4;  // looks back at the whole grid
    const std::vector<Bend>& bends = circuit.line().bends();
    std::vector<TelevisionCamera> cameras;
    const auto add = [&](f64 station, f64 side) -> TelevisionCamera& {
        const auto& points = circuit.section(station).points;
        const f64 barrier = std::abs(points[side < 0 ? 0 : CrossSection::pointCount - 1].offset);
        return cameras.emplace_back("camera " + std::to_string(cameras.size() + 1), 0,
                                    Spot{station, side * std::min(usualOffset, barrier - beforeFence)});
    };
    std::vector<size_t> filmed;  // the first of bends that are close together
    for (size_t i = 0; i < bends.size(); i++)
        if (filmed.empty() || bends[i].exit - bends[filmed.back()].exit >= nearestToNext)
            filmed.push_back(i);
    for (size_t k = 0; k < filmed.size(); k++) {
        const Bend& bend = bends[filmed[k]];
        const bool isLast = k + 1 == filmed.size();
        const f64 side = bend.isRight() ? -1 : 1, station = bend.exit - 20;
        TelevisionCamera& atBend = add(station, side);
        atBend.group = circuit.needsBrakes(filmed[k]);
        // Barriers on the inside may hide the cars: that of a chicane's next bend, and walls along a street.
        const bool isChicane = (isLast ? bends.size() : filmed[k + 1]) > filmed[k] + 1;
        if (isChicane) {
            atBend.height = towerHeight;
            atBend.width = chicaneWidth;
        }
        if (circuit.figures().isStreet)
            atBend.from = bend.entry;
        const f64 next =
            (isLast ? bends.front().exit + circuit.line().length() : bends[filmed[k + 1]].exit) - 20;
        const auto addTowers = [&](f64 from, f64 to, f64 towerSide) {
            const int pieces = int(std::ceil((to - from) / farthestFromNext));
            for (int piece = 1; piece < pieces; piece++) {
                TelevisionCamera& tower = add(from + (to - from) * piece / pieces, towerSide);
                tower.height = towerHeight;
                tower.width = towerWidth;
            }
        };
        if (!isLast) {
            addTowers(station, next, -side);
            continue;
        }
        const f64 finish = CircuitFigures::finish, grid = finish + beyondFinish + circuit.line().length();
        addTowers(station, grid, -1);  // to the left of the pits
        TelevisionCamera& atGrid = add(grid, -1);
        atGrid.place.offset = -circuit.figures().startWidth / 2;  // on a pole, over the road's edge
        atGrid.height = gridHeight;
        atGrid.width = towerWidth;
        atGrid.group = true;
        addTowers(grid, next, -1);
    }
    for (size_t i = 0; i < cameras.size(); i++) {
        const f64 before =
            i > 0 ? cameras[i - 1].place.station : cameras.back().place.station - circuit.line().length();
        const f64 halfway = (before + cameras[i].place.station) / 2;
        cameras[i].from = std::max(halfway, std::min(cameras[i].from, before + farthestAfter));
    }
    raiseOverBarriers(cameras, circuit);
    filmTunnels(cameras, circuit);
    moveFromBoards(cameras, circuit);
    return cameras;
}

// The picture is 4 / 3 of its lens wide to each side, and the lens counts in fiftieths of a radian.
f32 frameSizeFor(const TelevisionCamera& camera, f32 distance) {
    const f32 halfFrame = f32(camera.width) / 2 * 3 / 4;
    return camera.group ? halfFrame : std::clamp(halfFrame / distance * 50, 1.0f, 17.0f);
}

// The ends of the window, and then always the point that the keys so far miss by the largest share.
std::vector<ZoomKey> zoomKeysFor(const std::vector<f32>& sizes, const std::vector<f32>& distances, f32 roll) {
    std::vector<size_t> chosen{0, sizes.size() - 1};
    while (chosen.size() < zoomKeyCount) {
        std::pair<f32, size_t> worst{-1, 0};
        for (size_t k = 0; k + 1 < chosen.size(); k++)
            for (size_t a = chosen[k], b = chosen[k + 1], i = a + 4; i + 4 <= b; i++)
                worst = std::max(
                    worst,
                    {std::abs(std::lerp(sizes[a], sizes[b], f32(i - a) / f32(b - a)) / sizes[i] - 1), i});
        chosen.insert(std::ranges::upper_bound(chosen, worst.second), worst.second);
    }
    std::vector<ZoomKey> keys;
    for (const size_t i : chosen) {
        ZoomKey& key = keys.emplace_back(f32(i) / f32(sizes.size() - 1), sizes[i], roll);
        key.focusRange = distances[i] * distances[i] / 96;  // wholly soft at twice the car's distance
    }
    return keys;
}

std::string cameraBytes(const TrackPlan& plan, const TelevisionCamera& planned, f64 until,
                        std::vector<NamedPath>& rails) {
    const std::vector<v4f>& line = plan.racingLine().line.points;
    const int count = int(line.size());
    const int first = (plan.pointAt(plan.racingLine(), planned.from) - windowOverlap / 2 + count) % count;
    const int length = (plan.pointAt(plan.racingLine(), until) + windowOverlap / 2 - first + count) % count;
    const auto placeAfter = [&](f64 way) {
        return Spot{planned.place.station + way, planned.place.offset}.on(plan.circuit, planned.height);
    };

    StoredTrackCamera camera;
    camera.placement = placeAfter(0);
    camera.group = planned.group;
    camera.depthOfField = camera.focusOnLook = planned.soft;
    camera.longestShot = 12;
    if (planned.rail > 0) {
        camera.eye = {.kind = PointSource::Rail, .path = StringRef(planned.name.c_str()).hash()};
        NamedPath& path = rails.emplace_back(planned.name);
        for (int key = 0; key <= 6; key++)
            path.points.push_back(placeAfter(planned.rail * key / 6));
    }

    std::vector<f32> sizes, distances;
    for (int i = 0; i <= length; i++) {
        const f32 distance =
            corvanta::length(line[size_t((first + i) % count)] - placeAfter(planned.rail * i / length));
        if (distance > farthestCar)
            throw std::runtime_error(plan.circuit.folder + "/tv.txt: " + planned.name +
                                     " is too far from a car in its window");
        distances.push_back(distance);
        sizes.push_back(frameSizeFor(planned, distance));
    }
    return bytesOf(camera, line[size_t(first)], line[size_t((first + length) % count)]) +
           bytesOfList(zoomKeysFor(sizes, distances, f32(planned.roll)));
}

}  // namespace

std::string pathSetBytes(const std::string& name, const std::vector<NamedPath>& paths) {
    constexpr i32 pathVersion = 101;
    std::string bytes = bytesOf(i32(0)) + name + '\0' + bytesOf(i32(paths.size()));
    for (const NamedPath& path : paths) {
        bytes += bytesOf(pathVersion) + path.name + '\0' + bytesOf(i32(path.points.size()), i32(path.local));
        for (const v4f point : path.points)
            bytes += bytesOf(SplineKey{point});
    }
    return bytes;
}

std::vector<TelevisionCamera> televisionCameras(const TrackPlan& plan) {
    const Tables tables = readTablesIfThere(plan.circuit.folder + "/tv.txt");
    return tables.empty() ? camerasAtBends(plan.circuit) : camerasOfTable(tables.at("cameras"));
}

std::string tracksideCameraFile(const TrackPlan& plan) {
    constexpr i32 version = 110;
    const std::vector<TelevisionCamera> cameras = televisionCameras(plan);
    std::vector<NamedPath> rails;
    std::string bytes = bytesOf(version, i32(0), i32(cameras.size()));
    for (size_t i = 0; i < cameras.size(); i++)
        bytes += cameraBytes(plan, cameras[i], cameras[(i + 1) % cameras.size()].from, rails);
    return bytes + pathSetBytes("rails", rails);
}

}  // namespace corvanta::samplegen
