#include "sample/gen/car/ambient.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen {
namespace {

constexpr f32 reach = 0.5f;  // metres within which a surface takes light away

// How far a ray runs to the triangle, at most the reach.
f32 distance(const v4f& from, const v4f& way, const Triangle& triangle) {
    const v4f a = triangle[0].position, ab = triangle[1].position - a, ac = triangle[2].position - a;
    const v4f p = cross(way, ac);
    const f32 scale = dot(ab, p);
    if (std::abs(scale) < 1e-9f)
        return reach;
    const v4f offset = from - a, q = cross(offset, ab);
    const f32 u = dot(offset, p) / scale, v = dot(way, q) / scale, t = dot(ac, q) / scale;
    return u >= 0 && v >= 0 && u + v <= 1 && t > 0 ? std::min(t, reach) : reach;
}

// Directions spread evenly over the half sphere around the normal, more of them near it.
std::vector<v4f> waysAround(const v4f& normal) {
    constexpr int count = 48;
    constexpr f32 goldenAngle = 2.3999632f;
    const v4f helper = std::abs(normal.y) < 0.8f ? v4f{0, 1, 0, 0} : v4f{1, 0, 0, 0};
    v4f side = cross(helper, normal);
    side *= 1 / length(side);
    const v4f up = cross(normal, side);
    std::vector<v4f> ways;
    for (int i = 0; i < count; i++) {
        const f32 radius = std::sqrt((f32(i) + 0.5f) / count), angle = goldenAngle * f32(i);
        ways.push_back(side * (radius * std::cos(angle)) + up * (radius * std::sin(angle)) +
                       normal * std::sqrt(1 - radius * radius));
    }
    return ways;
}

}  // namespace

void dimFolds(Mesh& mesh, const std::vector<Mesh>& car) {
    constexpr f32 strength = 0.6f, least = 0.55f, gap = 0.008f;
    struct Blocker {
        const Triangle* triangle;
        v4f middle;
        f32 radius;
    };
    std::vector<Blocker> blockers;
    for (const Mesh& part : car)
        for (const Piece& piece : part.pieces)
            for (const Triangle& triangle : piece.triangles) {
                const v4f middle =
                    (triangle[0].position + triangle[1].position + triangle[2].position) * (1 / 3.0f);
                f32 radius = 0;
                for (const Vertex& vertex : triangle)
                    radius = std::max(radius, length(vertex.position - middle));
                blockers.push_back({&triangle, middle, radius});
            }

    const auto lightAt = [&](const Vertex& vertex) {
        const v4f from = vertex.position + vertex.normal * gap;
        std::vector<const Triangle*> near;
        for (const Blocker& blocker : blockers) {
            const v4f way = blocker.middle - from;
            if (length(way) < reach + blocker.radius && dot(way, vertex.normal) > -blocker.radius)
                near.push_back(blocker.triangle);
        }
        f32 free = 0;
        const std::vector<v4f> ways = waysAround(vertex.normal);
        for (const v4f& way : ways) {
            f32 run = reach;
            for (const Triangle* triangle : near)
                run = std::min(run, distance(from, way, *triangle));
            free += run / reach;
        }
        return std::max(least, 1 - strength * (1 - free / f32(ways.size())));
    };

    std::map<std::array<f32, 6>, f32> known;  // corners that triangles share
    for (Piece& piece : mesh.pieces)
        for (Triangle& triangle : piece.triangles)
            for (Vertex& vertex : triangle) {
                const v4f &p = vertex.position, &n = vertex.normal;
                const auto [place, isNew] = known.try_emplace({p.x, p.y, p.z, n.x, n.y, n.z});
                if (isNew)
                    place->second = lightAt(vertex);
                vertex.light = place->second;
            }
}

void lightFromAbove(Mesh& mesh) {
    constexpr f32 flankGain = 0.24f;  // or white paint is grey on the side away from the sun
    for (Piece& piece : mesh.pieces)
        for (Triangle& triangle : piece.triangles)
            for (Vertex& vertex : triangle) {
                const f32 ofFlank = smoothStep(0.85f, 0.3f, vertex.normal.y);
                vertex.light *=
                    (1 + flankGain * ofFlank) * (1 - 0.5f * smoothStep(0.35f, -0.7f, vertex.normal.y));
            }
}

void lightenWing(Mesh& wing) {
    for (Piece& piece : wing.pieces)
        for (Triangle& triangle : piece.triangles)
            for (Vertex& vertex : triangle)
                if (piece.material == Material::Livery)
                    vertex.light =
                        (0.7f + 0.3f * vertex.light) * (1 + 0.4f * smoothStep(0, -0.5f, vertex.normal.y));
}

}  // namespace corvanta::samplegen
