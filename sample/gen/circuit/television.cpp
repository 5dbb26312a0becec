#include "sample/gen/circuit/television.h"

#include <algorithm>
#include <stdexcept>

#include "cameras/television/file/track_camera_record.h"
#include "core/streams/stored_values.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

constexpr int windowOverlap = 20;  // points
constexpr size_t zoomKeyCount = 7;
constexpr f32 farthestCar = 250, framedWidth = 12;  // m

v4f placeBeside(const Circuit& circuit, f64 station, const Row& row) {
    const Place place = circuit.line().at(station).beside(row.number("right"));
    return {f32(place.x), f32(circuit.height(station) + row.number("height")), f32(place.z), 1};
}

// The picture is 4 / 3 of its lens wide to each side, and the lens counts in fiftieths of a radian.
f32 frameSizeFor(f32 distance, bool group) {
    constexpr f32 halfFrame = framedWidth / 2 * 3 / 4;
    return group ? halfFrame : std::clamp(halfFrame / distance * 50, 1.0f, 17.0f);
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

std::string cameraBytes(const TrackPlan& plan, const Row& row, f64 until, std::vector<NamedPath>& rails) {
    const std::vector<v4f>& line = plan.racingLine().line.points;
    const int count = int(line.size());
    const int first =
        (plan.pointAt(plan.racingLine(), row.number("from")) - windowOverlap / 2 + count) % count;
    const int length = (plan.pointAt(plan.racingLine(), until) + windowOverlap / 2 - first + count) % count;
    const f64 station = row.number("station"), rail = row.has("rail") ? row.number("rail") : 0;

    StoredTrackCamera camera;
    camera.placement = placeBeside(plan.circuit, station, row);
    camera.group = row.has("group");
    camera.depthOfField = camera.focusOnLook = row.has("soft");
    camera.longestShot = 12;
    if (rail > 0) {
        camera.eye = {.kind = PointSource::Rail, .path = StringRef(row["name"].c_str()).hash()};
        NamedPath& path = rails.emplace_back(row["name"]);
        for (int key = 0; key <= 6; key++)
            path.points.push_back(placeBeside(plan.circuit, station + rail * key / 6, row));
    }

    std::vector<f32> sizes, distances;
    for (int i = 0; i <= length; i++) {
        const f32 distance = corvanta::length(line[size_t((first + i) % count)] -
                                              placeBeside(plan.circuit, station + rail * i / length, row));
        if (distance > farthestCar)
            throw std::runtime_error("tables/tv.txt: " + row["name"] +
                                     " is too far from a car in its window");
        distances.push_back(distance);
        sizes.push_back(frameSizeFor(distance, camera.group));
    }
    return bytesOf(camera, line[size_t(first)], line[size_t((first + length) % count)]) +
           bytesOfList(zoomKeysFor(sizes, distances, row.has("roll") ? f32(row.number("roll")) : 0));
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

std::string tracksideCameraFile(const TrackPlan& plan) {
    constexpr i32 version = 110;
    const Table cameras = readTables("tables/tv.txt").at("cameras");
    std::vector<NamedPath> rails;
    std::string bytes = bytesOf(version, i32(0), i32(cameras.size()));
    for (size_t i = 0; i < cameras.size(); i++)
        bytes += cameraBytes(plan, cameras[i], cameras[(i + 1) % cameras.size()].number("from"), rails);
    return bytes + pathSetBytes("rails", rails);
}

}  // namespace corvanta::samplegen
