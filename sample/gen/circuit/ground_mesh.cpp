#include "sample/gen/circuit/ground_mesh.h"

#include <cmath>
#include <unordered_map>

#include "core/streams/stored_values.h"
#include "platform/numbers.h"

namespace corvanta::samplegen {
namespace {

constexpr f64 rowDistance = 4;
constexpr f64 leastWidth = 0.25;  // of a strip; narrower ones vanish

using MeshRow = std::array<u16, CrossSection::pointCount>;  // vertices; equal where a strip has no width

MeshRow addRow(const Circuit& circuit, f64 station, std::vector<v4f>& vertices) {
    const Place centre = circuit.line().at(station);
    const f64 height = circuit.height(station);
    MeshRow row;
    f64 last = -1e9;
    for (int i = 0; const CrossSection::Point& point : circuit.section(station).points) {
        if (point.offset - last >= leastWidth) {
            const Place place = centre.beside(point.offset);
            vertices.push_back({f32(place.x), f32(height + point.height), f32(place.z), 0});
            last = point.offset;
        }
        row[i++] = u16(vertices.size() - 1);
    }
    return row;
}

}  // namespace

void GroundMesh::add(int a, int b, int c, u8 surface, u8 shade) {
    if (a == b || b == c || c == a)
        return;
    triangles.push_back({{u16(a), u16(b), u16(c)}, u16(planes.size()), {}, surface, shade});
    v4f normal = cross(vertices[c] - vertices[a], vertices[b] - vertices[a]);
    normal *= 1 / length(normal);
    normal.w = platform::safeDivide(1, normal.y);
    planes.push_back(normal);
}

// Triangles are neighbours where one has the other's edge in the opposite direction.
void GroundMesh::linkNeighbours() {
    const auto edge = [](const SodTriangle& triangle, int from, int to) {
        return u32(triangle.vertex[from % 3]) << 16 | triangle.vertex[to % 3];
    };
    std::unordered_map<u32, u16> owners;
    for (size_t i = 0; i < triangles.size(); i++)
        for (int side = 0; side < 3; side++)
            owners[edge(triangles[i], side, side + 1)] = u16(i);
    for (SodTriangle& triangle : triangles)
        for (int side = 0; side < 3; side++) {
            const auto other = owners.find(edge(triangle, side + 1, side));
            triangle.neighbour[side] = other == owners.end() ? SodTriangle::border : other->second;
        }
}

std::string GroundMesh::file() const {
    return bytesOf(u32(0)) + bytesOfList(triangles) + bytesOfList(vertices) + bytesOfList(planes);
}

int groundRowsOf(const Circuit& circuit) { return int(std::lround(circuit.line().length() / rowDistance)); }

GroundMesh groundOf(const Circuit& circuit) {
    GroundMesh mesh;
    const int rowCount = groundRowsOf(circuit);
    const f64 step = circuit.line().length() / rowCount;
    std::vector<MeshRow> rows;
    for (int i = 0; i < rowCount; i++)
        rows.push_back(addRow(circuit, i * step, mesh.vertices));

    for (int i = 0; i < rowCount; i++) {
        const MeshRow &near = rows[i], &far = rows[(i + 1) % rowCount];
        const f64 middle = (i + 0.5) * step;
        const CrossSection section = circuit.section(middle);
        for (int j = 0; j + 1 < CrossSection::pointCount; j++) {
            const u8 surface = section.points[j].surface;
            if (surface == NoGround)
                continue;
            const u8 shade =
                circuit.shade(middle, (section.points[j].offset + section.points[j + 1].offset) / 2);
            // Cars leave both triangles over their first edge, the one that queries test first.
            mesh.add(near[j + 1], far[j], near[j], surface, shade);
            mesh.add(far[j + 1], far[j], near[j + 1], surface, shade);
        }
    }
    mesh.linkNeighbours();
    return mesh;
}

}  // namespace corvanta::samplegen
