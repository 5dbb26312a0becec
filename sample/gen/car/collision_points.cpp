#include "sample/gen/car/collision_points.h"

#include <algorithm>

#include "sample/gen/car/shapes.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

// Adds a point on each side of the car.
void addPair(std::vector<v4f>& points, f64 x, f64 y, f64 z) {
    for (const f64 side : {x, -x})
        points.push_back({f32(side), f32(y), f32(z), 1});
}

// The corners of the tub round the driver, and the lower edges of the side pods.
std::vector<v4f> bodyPoints() {
    std::vector<v4f> points;
    const std::map<std::string, Table> hulls = readTables("tables/shapes.txt");
    for (const Row& section : hulls.at("monocoque")) {
        const f64 z = section.number("z");
        if (z > 1.3 || z < -0.3)
            continue;
        addPair(points, section.number("outer"), section.number("bottom"), z);
        addPair(points, section.number("outer"), section.number("top"), z);
    }
    for (const Row& section : hulls.at("pod"))
        addPair(points, section.number("outer"), section.number("bottom"), section.number("z"));
    return points;
}

std::vector<v4f> boxPoints(const Mesh& mesh) {
    const Box box(mesh);
    std::vector<v4f> points;
    for (const f32 z : {box.high.z, box.low.z})
        for (const f32 y : {box.low.y, box.high.y})
            addPair(points, box.high.x, y, z);
    return points;
}

}  // namespace

std::vector<std::vector<v4f>> makeCollisionPoints() {
    const std::vector<Mesh> car = makeCar(false);
    std::vector<std::vector<v4f>> parts = {bodyPoints()};
    std::transform(car.begin() + 1, car.end(), std::back_inserter(parts), boxPoints);
    return parts;
}

}  // namespace corvanta::samplegen
