#include "tests/track/small_track.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/streams/stored_values.h"
#include "sample/gen/circuit/ground_mesh.h"

namespace corvanta {
namespace {

std::string element(const std::string& tag, const std::string& content) {
    return "<" + tag + ">\n" + content + "</" + tag + ">\n";
}

std::string value(const std::string& tag, f64 number) {
    return "<" + tag + ">" + std::to_string(number) + "</" + tag + ">\n";
}

std::string place(v4f p, f32 heading) {
    return "<pos>(" + std::to_string(p.x) + ", " + std::to_string(p.y) + ", " + std::to_string(p.z) + ") " +
           std::to_string(heading) + "</pos>\n";
}

// A square of 200 x 200 m that rises by 1 m in 50 along x.
std::string ground() {
    samplegen::GroundMesh mesh;
    constexpr int squares = 20;
    for (int z = 0; z <= squares; z++)
        for (int x = 0; x <= squares; x++)
            mesh.vertices.push_back({f32(x * 10 - 100), f32(x * 10 - 100) / 50, f32(z * 10 - 100), 0});
    for (int z = 0; z < squares; z++)
        for (int x = 0; x < squares; x++) {
            const int near = z * (squares + 1) + x, far = near + squares + 1;
            mesh.add(near, near + 1, far, 1, 255);
            mesh.add(near + 1, far + 1, far, 1, 255);
        }
    mesh.linkNeighbours();
    return mesh.file();
}

}  // namespace

TrackLine straightLine(int count) {
    std::vector<v4f> points;
    for (int i = 0; i < count; i++)
        points.push_back({0, 0, f32(i), f32(10 * i)});
    return {"straight", std::move(points)};
}

Ring::Ring(int pointCount)
    : count(pointCount), step(2 * std::numbers::pi / count), radius(0.5 / std::sin(step / 2)) {}

v4f Ring::at(f32 index, f32 toTheRight) const {
    const f64 angle = step * index, distance = radius - toTheRight;
    return {f32(-distance * std::cos(angle)), 0, f32(distance * std::sin(angle)), 1};
}

TrackLine Ring::line(const char* name, f32 toTheRight) const {
    std::vector<v4f> points;
    for (int i = 0; i < count; i++)
        points.push_back(at(f32(i), toTheRight));
    return {name, std::move(points)};
}

std::string curveFile(const std::map<std::string, std::vector<v4f>>& curves) {
    std::string file = bytesOf(u32(2), u32(curves.size()));
    for (const auto& [name, points] : curves)
        file += name + '\0' + bytesOf(i32(0)) + bytesOfList(points);
    return file;
}

SmallTrack::SmallTrack() {
    const Ring ring(400);
    const auto add = [&](const std::string& name, f32 edge, int count, auto at) {
        for (int i = 0; i < count; i++) {
            const auto [index, beside] = at(f32(i));
            curves[name].push_back(ring.at(index, beside));
            if (edge == 0)
                continue;
            curves[name + "_inner"].push_back(ring.at(index, beside + edge));
            curves[name + "_outer"].push_back(ring.at(index, beside - edge));
        }
    };
    const auto beside = [](f32 metres) { return [=](f32 i) { return std::pair(i, metres); }; };
    add("actualracingline", 0, 400, beside(0));
    add("innerline", 0, 400, beside(5));
    add("outerline", 0, 400, beside(-5));
    add("pitline", 2, 161, [](f32 i) { return std::pair(300 + i, std::min({i / 2, (160 - i) / 2, 10.0f})); });

    std::string pits, garages, grid;
    for (int k = 0; k < 20; k++) {
        const f32 from = 330 + 3 * f32(k);
        const auto inwards = [=](f32 i) { return std::pair(from + i, 10 + i); };
        grid += place(ring.at(f32(395 - 3 * k)), 0.5f);
        add("ingarage" + std::to_string(k + 1), 1, 12, inwards);
        garages += place(ring.at(from + 10, 20), 1);
        if (k >= 10)
            continue;
        add("pitstop" + std::to_string(k + 1), 1, 8, inwards);
        pits += place(ring.at(from + 5, 15), 0);
    }

    // The sides of a box 1 m long around a point: right and left forwards, back and front from right to left.
    for (const auto& [name, point] :
         {std::pair("volumefinish", 0.0f), {"volumeoneinter", 150}, {"volumetwointer", 250}}) {
        const v4f corners[4] = {ring.at(point - 0.5f, 15), ring.at(point + 0.5f, 15),
                                ring.at(point - 0.5f, -15), ring.at(point + 0.5f, -15)};
        const int sides[4][2] = {{0, 1}, {2, 3}, {0, 2}, {1, 3}};
        for (int side = 0; side < 4; side++)
            curves[name + std::to_string(side + 1)] = {corners[sides[side][0]], corners[sides[side][1]]};
    }

    files["small.sod"] = ground();
    files["small.tce"] =
        element("events", events("actualracingline", {{10, "sector_sector1"},
                                                      {50, "sector_sector2"},
                                                      {200, "sector_sector3"},
                                                      {3, "start_start"},
                                                      {7, "tunnelin_tunnelin"}}) +
                              events("pitline", {{40, "pitspeedmarker1"}, {120, "pitspeedmarker2"}}));
    std::string sectors;
    for (int bend = 0; bend < 3; bend++)
        for (const char* key : {"Sector", "Inner", "Outer", "SectorSim", "InnerSim", "OuterSim"})
            sectors += value("Sector" + std::string(key) + std::to_string(bend), 20 + bend);
    files["small.seg"] = element("sectors", sectors + value("SectorPit0", 25) + value("SectorPitExit0", 70));
    files["small.pos"] =
        element("positions", element("grid", grid) + element("pits", pits) + element("garage", garages) +
                                 element("conepositions", place({1, 2, 3, 0}, 4)));
    const auto bend = [](int number, int start, int end, int visible) {
        return element("bend" + std::to_string(number), value("eventtype", 2) + value("startpoint", start) +
                                                            value("endpoint", end) +
                                                            value("visible", visible));
    };
    files["small.aid"] =
        element("vaids", element("actualracingline", value("totalevents", 3) + bend(0, 30, 45, 1) +
                                                         bend(1, 60, 80, 0) + bend(3, 100, 140, 1)));

    const auto addVectors = [&](const std::string& path, size_t count) {
        for (size_t i = 0; i < count; i++) {
            const i32 number = i32(i);
            files[path + ".iol"] += bytesOf(5.0f, -5.0f, number, number);
            files[path + ".pov"] += bytesOf(number % 7 + 1, 100 + number);
            files[path + ".oov"] += bytesOf(number % 7 + 2, 0);
            files[path + ".iov"] += bytesOf(number % 7 + 3, 0);
        }
        files[path + ".vop"];
    };
    addVectors("small", 400);
    addVectors("smallpit", 161);
    for (int k = 0; k < 10; k++)
        addVectors("smallp" + std::to_string(k), 8);
    for (int k = 0; k < 20; k++)
        addVectors("smallga" + std::to_string(k), 12);
}

std::string SmallTrack::events(const char* line, const std::vector<std::pair<int, const char*>>& marks) {
    std::string text = value("totalevents", f64(marks.size()));
    for (const auto& [point, event] : marks)
        text += value("pointno", point) + value("noevents", 1) + "<event>" + event + "</event>\n";
    return element(line, text);
}

std::map<std::string, std::string> SmallTrack::allFiles() const {
    std::map<std::string, std::string> all = files;
    all["small.crv"] = curveFile(curves);
    return all;
}

}  // namespace corvanta
