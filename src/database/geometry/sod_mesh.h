#pragma once

#include <memory>
#include <span>
#include <vector>

#include "core/maths/vector.h"
#include "core/text/string_ref.h"

namespace corvanta {

// A triangle of the ground, as its file holds it. Edge i leads from vertex i to the next one; seen from above
// (x to the right, z up) the vertices run anticlockwise.
struct SodTriangle {
    static constexpr u16 border = 0xFFFF;

    u16 vertex[3];
    u16 plane;
    u16 neighbour[3];  // across each edge, or border
    u8 surface;        // 1 to 8 tarmac, 9 to 16 kerb, 17 to 24 grass, 25 to 32 gravel, 0 none
    u8 shade;          // 0 dark to 255 full light
};
static_assert(sizeof(SodTriangle) == 16);

// Where a point is that has left the mesh, as seen from the border.
struct SodEdgeContact {
    v4f normal;        // horizontal, from the point back to the border
    f32 distance = 0;  // to the border's line
};

// Where the border juts into the mesh.
struct SodWallEnd {
    v4f place;
    v4f wall;  // level, points into the wall
};

// The drivable ground of the current track; its borders are what cars hit. All searches look from above.
// Callers keep the triangle of their last query as the hint for the next one, -1 before the first: a query
// then looks at one or two triangles, while a search without a hint looks at all.
class SodMesh {
public:
    void Load(StringRef path);  // without ".sod"; an absent file leaves the mesh empty
    void Free();

    bool IsLoaded() const { return triangles != nullptr; }
    std::span<const SodTriangle> Triangles() const { return {triangles.get(), size_t(triangleCount)}; }
    std::span<const v4f> Vertices() const { return {vertices.get(), size_t(vertexCount)}; }
    bool Knows(int triangle) const { return u32(triangle) < u32(triangleCount); }
    v4f Plane(int triangle) const { return planes[triangles[triangle].plane]; }  // normal, and 1 / y of it
    int Surface(int triangle) const { return triangles[triangle].surface; }
    int Shade(int triangle) const { return triangles[triangle].shade; }
    std::span<const SodWallEnd> WallEnds() const { return wallEnds; }

    bool InsideXZ(int a, int b, int c, v4f p) const;  // of three vertices; the edges count as inside
    int FindTriangleContaining(v4f p) const;          // the first in the file, or -1
    int FindNearestTriangle(v4f p) const;             // by its centroid; -1 when the mesh is empty
    int LocateTriangle(v4f p, int hint) const;        // searches when the hint leads nowhere; -1 off the mesh

    // True when p was put on the ground; off the mesh it stays as it is.
    bool SnapToGround(v4f& p, int& hint) const;
    bool SnapToGroundFrom(v4f& p, int start) const;  // sets w to 0

    // Beyond a border: the border's height where the path from the start leaves the mesh.
    f32 GroundHeight(v4f p, int start) const;

    // True when p is off the mesh, with the contact. False with the height on the mesh, and false with
    // hint -1 when p wasn't found.
    bool FindGround(v4f p, f32& height, int& hint, SodEdgeContact& contact) const;

    // The path from a known triangle to the one under a point.
    struct Walk {
        enum End { Inside, Border, Loop, TooLong };

        End end;
        int triangle;  // the last one looked at
        int edge;      // of that triangle, where the path ends at a border
        int looked;    // number of triangles, the first one included
        f32 side[3];   // twice the area between the point and each edge of that triangle, above 0 outside

        bool IsLost() const { return end == Loop || end == TooLong; }
    };
    Walk WalkTo(v4f p, int start) const;

    // What the cars' steps cost: calls of FindGround, and searches of all triangles.
    mutable u32 queries = 0, searches = 0;

private:
    template <int first, int second, int third>
    Walk WalkInOrder(v4f p, int start) const;
    bool LinksAreSound();
    void FindWallEnds();
    v4f Vertex(int triangle, int corner) const { return vertices[triangles[triangle].vertex[corner % 3]]; }
    f32 PlaneHeight(int triangle, v4f p) const;
    f32 BorderHeight(int triangle, int edge) const;
    bool VertexHeight(const Walk& walk, f32& height) const;
    SodEdgeContact ContactAcross(const Walk& walk) const;

    int triangleCount = 0, vertexCount = 0, planeCount = 0;
    std::unique_ptr<SodTriangle[]> triangles;
    std::unique_ptr<v4f[]> vertices;
    std::unique_ptr<v4f[]> planes;
    std::vector<SodWallEnd> wallEnds;
};

inline SodMesh* g_SodMesh = nullptr;  // of the current track; made at the start, loaded with each track

}  // namespace corvanta
