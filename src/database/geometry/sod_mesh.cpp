#include "database/geometry/sod_mesh.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/stored_values.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr int maxLooked = 100;  // triangles in one walk

// Twice the area between a point and the edge from a to b, whose positions are relative to the point. It is
// above 0 when the point lies outside. Exchanging the ends changes the sign and nothing else, so two
// neighbours never both refuse a point, however close to their edge it is.
inline f32 Side(v4f a, v4f b) { return b.x * a.z - a.x * b.z; }

// Also false for NaN: a triangle with such a corner would contain every point.
bool isOnAMap(v4f v) {
    constexpr f32 farthest = 100000;  // m
    return std::abs(v.x) <= farthest && std::abs(v.y) <= farthest && std::abs(v.z) <= farthest;
}

template <class Record>
void readRecords(ValueReader& file, std::unique_ptr<Record[]>& records, int& count) {
    count = int(file.count(sizeof(Record)));
    records = std::make_unique_for_overwrite<Record[]>(count);
    file.read(records.get(), count * sizeof(Record));
}

}  // namespace

void SodMesh::Load(StringRef path) {
    Free();
    const String name(path, ".sod");
    const std::unique_ptr<Input> file = Input::open(name);
    if (!file)
        return;

    ValueReader reader(*file);
    reader.get<u32>();
    readRecords(reader, triangles, triangleCount);
    readRecords(reader, vertices, vertexCount);
    readRecords(reader, planes, planeCount);
    if (!reader.damaged && file->status() == 0 && LinksAreSound() &&
        std::ranges::all_of(std::span(vertices.get(), vertexCount), isOnAMap) &&
        std::ranges::all_of(std::span(planes.get(), planeCount), isOnAMap))
        return FindWallEnds();
    std::printf("%s is damaged: there is no ground\n", name.text);
    Free();
}

// Checked once, so that no query has to.
bool SodMesh::LinksAreSound() {
    for (SodTriangle& triangle : std::span(triangles.get(), triangleCount)) {
        if (std::ranges::any_of(triangle.vertex, [&](int vertex) { return vertex >= vertexCount; }) ||
            triangle.plane >= planeCount)
            return false;
        for (u16& neighbour : triangle.neighbour)
            neighbour = Knows(neighbour) ? neighbour : SodTriangle::border;
    }
    return true;
}

// Along the border the mesh lies to the left, so a border that turns right juts into it.
void SodMesh::FindWallEnds() {
    constexpr f32 bend = 0.88f;  // cosine of the largest turn of a wall that goes on
    const auto wayAlong = [&](const SodTriangle& triangle, int edge) {
        const v4f way = vertices[triangle.vertex[(edge + 1) % 3]] - vertices[triangle.vertex[edge]];
        return platform::safeNormalise(v4f{way.x, 0, way.z, 0});
    };
    for (const SodTriangle& triangle : Triangles())
        for (int i = 0; i < 3; i++) {
            if (triangle.neighbour[i] != SodTriangle::border)
                continue;
            // Round the vertex to where the border goes on: several may meet there, or a link may be wrong.
            const SodTriangle* next = &triangle;
            int edge = (i + 1) % 3;
            const u16 vertex = triangle.vertex[edge];
            for (int looked = 0; next->neighbour[edge] != SodTriangle::border && looked < maxLooked;
                 looked++) {
                next = &triangles[next->neighbour[edge]];
                edge = int(std::ranges::find(next->vertex, vertex) - next->vertex) % 3;
            }
            const v4f before = wayAlong(triangle, i), way = wayAlong(*next, edge);
            if (before.x * way.z <= before.z * way.x && dotXZ(before, way) < bend)
                wallEnds.push_back({vertices[vertex], way - before});
        }
}

void SodMesh::Free() {
    wallEnds.clear();
    wallEnds.shrink_to_fit();
    triangles.reset();
    vertices.reset();
    planes.reset();
    triangleCount = vertexCount = planeCount = 0;
}

bool SodMesh::InsideXZ(int a, int b, int c, v4f p) const {
    const v4f toA = vertices[a] - p, toB = vertices[b] - p, toC = vertices[c] - p;
    return !(Side(toA, toB) > 0 || Side(toB, toC) > 0 || Side(toC, toA) > 0);
}

int SodMesh::FindTriangleContaining(v4f p) const {
    ++searches;
    for (int i = 0; i < triangleCount; i++) {
        const u16(&vertex)[3] = triangles[i].vertex;
        if (InsideXZ(vertex[0], vertex[1], vertex[2], p))
            return i;
    }
    return -1;
}

int SodMesh::FindNearestTriangle(v4f p) const {
    int nearest = -1;
    f32 least = 1.0e20f;
    for (int i = 0; i < triangleCount; i++) {
        const u16(&vertex)[3] = triangles[i].vertex;
        const v4f centroid = (vertices[vertex[0]] + vertices[vertex[1]] + vertices[vertex[2]]) * 0.33333334f;
        const f32 distance = dotXZ(p - centroid, p - centroid);
        if (distance < least) {
            least = distance;
            nearest = i;
        }
    }
    return nearest;
}

// The edges are tested in the order given; the first that the point is outside of is crossed.
template <int first, int second, int third>
inline SodMesh::Walk SodMesh::WalkInOrder(v4f p, int start) const {
    int previous = -1;
    for (Walk walk{Walk::Inside, start, 0, 1, {}};; walk.looked++) {
        const SodTriangle& triangle = triangles[walk.triangle];
        const v4f a = vertices[triangle.vertex[0]] - p, b = vertices[triangle.vertex[1]] - p,
                  c = vertices[triangle.vertex[2]] - p;
        walk.side[0] = Side(a, b);
        walk.side[1] = Side(b, c);
        walk.side[2] = Side(c, a);

        if (walk.side[first] > 0)
            walk.edge = first;
        else if (walk.side[second] > 0)
            walk.edge = second;
        else if (walk.side[third] > 0)
            walk.edge = third;
        else
            return walk;

        const u16 neighbour = triangle.neighbour[walk.edge];
        if (neighbour == SodTriangle::border)
            walk.end = Walk::Border;
        else if (neighbour == previous)
            walk.end = Walk::Loop;
        else if (walk.looked == maxLooked)
            walk.end = Walk::TooLong;
        if (walk.end != Walk::Inside)
            return walk;
        previous = walk.triangle;
        walk.triangle = neighbour;
    }
}

SodMesh::Walk SodMesh::WalkTo(v4f p, int start) const { return WalkInOrder<0, 2, 1>(p, start); }

f32 SodMesh::PlaneHeight(int triangle, v4f p) const {
    const v4f normal = Plane(triangle), a = Vertex(triangle, 0);
    return a.y + dotXZ(normal, a - p) * normal.w;
}

f32 SodMesh::BorderHeight(int triangle, int edge) const {
    return (Vertex(triangle, edge).y + Vertex(triangle, edge + 1).y) * 0.5f;
}

// The vertices' heights, weighted by the areas opposite to them. False when the triangle is vertical.
inline bool SodMesh::VertexHeight(const Walk& walk, f32& height) const {
    const f32 area = walk.side[0] + walk.side[1] + walk.side[2];
    if (area == 0)
        return false;
    height = (walk.side[1] * Vertex(walk.triangle, 0).y + walk.side[2] * Vertex(walk.triangle, 1).y +
              walk.side[0] * Vertex(walk.triangle, 2).y) /
             area;
    return true;
}

int SodMesh::LocateTriangle(v4f p, int hint) const {
    if (Knows(hint)) {
        const Walk walk = WalkTo(p, hint);
        if (walk.end == Walk::Inside)
            return walk.triangle;
        if (walk.IsLost())
            std::printf("MAXSTEP EXCEEDED!!!\n");
    }
    return FindTriangleContaining(p);  // far away, or beyond a hole in the mesh
}

bool SodMesh::SnapToGround(v4f& p, int& hint) const {
    if (!Knows(hint))
        hint = FindTriangleContaining(p);
    if (hint < 0)
        return false;
    const Walk walk = WalkTo(p, hint);
    if (walk.IsLost())
        std::printf("MAXSTEP EXCEEDED!!!\n");
    if (walk.end != Walk::Inside)
        return false;
    hint = walk.triangle;
    p.y = PlaneHeight(hint, p);
    return true;
}

bool SodMesh::SnapToGroundFrom(v4f& p, int start) const {
    if (!Knows(start))
        start = FindTriangleContaining(p);
    if (start < 0)
        return false;
    const Walk walk = WalkTo(p, start);
    if (walk.IsLost())
        std::printf("%s!!!\n", walk.end == Walk::Loop ? "LOOPING" : "MAXSTEP EXCEEDED 2");
    if (walk.end != Walk::Inside || !VertexHeight(walk, p.y))
        return false;
    p.w = 0;
    return true;
}

f32 SodMesh::GroundHeight(v4f p, int start) const {
    Walk walk{Walk::TooLong, start, 0, 0, {}};
    if (Knows(start))
        walk = WalkInOrder<0, 1, 2>(p, start);
    if (walk.IsLost()) {
        walk.triangle = FindTriangleContaining(p);
        if (walk.triangle < 0)
            return p.y;
        walk.end = Walk::Inside;
    }
    return walk.end == Walk::Border ? BorderHeight(walk.triangle, walk.edge) : PlaneHeight(walk.triangle, p);
}

SodEdgeContact SodMesh::ContactAcross(const Walk& walk) const {
    const v4f from = Vertex(walk.triangle, walk.edge), along = Vertex(walk.triangle, walk.edge + 1) - from;
    const f32 length = lengthXZ(along);
    const auto perMetre = [length](f32 part) { return platform::safeDivide(part, length); };
    return {{perMetre(-along.z), 0, perMetre(along.x), perMetre(along.w)}, perMetre(walk.side[walk.edge])};
}

bool SodMesh::FindGround(v4f p, f32& height, int& hint, SodEdgeContact& contact) const {
    ++queries;
    const int start = Knows(hint) ? hint : FindTriangleContaining(p);
    hint = -1;
    if (start < 0)
        return false;
    const Walk walk = WalkTo(p, start);
    if (walk.IsLost() || (walk.end == Walk::Inside && !VertexHeight(walk, height)))
        return false;
    hint = walk.triangle;
    if (walk.end == Walk::Border)
        contact = ContactAcross(walk);
    return walk.end == Walk::Border;
}

}  // namespace corvanta
