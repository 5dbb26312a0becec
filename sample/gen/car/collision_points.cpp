#include "car/collision_points.h"

#include <algorithm>

#include "car/shapes.h"
#include "tables.h"

namespace corvanta::samplegen {
namespace {

// On both sides of the car.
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
    f32 width = 0;  // to either side
    v4f low{0, 10, 10, 1}, high{0, -10, -10, 1};
    for (const Piece& piece : mesh.pieces)
        for (const Triangle& triangle : piece.triangles)
            for (const Vertex& vertex : triangle) {
                const v4f& p = vertex.position;
                width = std::max(width, p.x);
                low = {0, std::min(low.y, p.y), std::min(low.z, p.z), 1};
                high = {0, std::max(high.y, p.y), std::max(high.z, p.z), 1};
            }
    std::vector<v4f> points;
    for (const f32 z : {high.z, low.z})
        for (const f32 y : {low.y, high.y})
            addPair(points, width, y, z);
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
