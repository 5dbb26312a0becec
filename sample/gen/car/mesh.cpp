#include "sample/gen/car/mesh.h"

#include <algorithm>
#include <cmath>

namespace corvanta::samplegen {
namespace {

struct Slope {
    v4f alongU, alongV;

    v4f normal() const {
        const v4f across = cross(alongU, alongV);
        const f32 size = length(across);
        return size > 0 ? across * (1 / size) : v4f{};
    }
    // False at poles, and where u and v lead the same way.
    bool showsNormal() const {
        const f32 longer = std::max(length(alongU), length(alongV));
        return length(cross(alongU, alongV)) > 0.01f * longer * longer;
    }
};

// A place of the picture. In a livery the outermost texel of a chart is never shown, nor its neighbour's.
f32 inPicture(Material material, f32 start, f32 extent, f32 share) {
    const f32 margin = material == Material::Livery ? std::copysign(1.0f, extent) : 0;
    return (start + margin + share * (extent - 2 * margin)) / textureSide;
}

// The plain materials repeat themselves and are laid on from the side that a patch faces.
constexpr f32 tileSize = 0.25f;  // metres
bool isTiled(Material material) {
    return material == Material::Carbon || material == Material::Dark || material == Material::Metal ||
           material == Material::Glass;
}

// Makes the corners of one patch.
struct Patch {
    const Material material;
    const Chart& chart;
    const Skin& skin;
    f32 middleU, middleV, du, dv;
    bool mirrored;

    Slope slopeAt(f32 u, f32 v) const {
        return {skin(u + du, v) - skin(u - du, v), skin(u, v + dv) - skin(u, v - dv)};
    }

    Vertex corner(f32 u, f32 v) const {
        Vertex vertex;
        vertex.position = skin(u, v);
        Slope slope = slopeAt(u, v);
        if (!slope.showsNormal())  // the slope just beside it does
            slope = slopeAt(u + (middleU - u) * 0.02f, v + (middleV - v) * 0.02f);
        vertex.normal = slope.normal();
        if (mirrored) {
            vertex.position.x = -vertex.position.x;
            vertex.normal.x = -vertex.normal.x;
        }
        if (isTiled(material)) {
            const v4f facing = slopeAt(middleU, middleV).normal(), &p = vertex.position;
            const f32 x = std::abs(facing.x), y = std::abs(facing.y), z = std::abs(facing.z);
            vertex.s = (x > y && x > z ? p.z : p.x) / tileSize;
            vertex.t = (y > x && y > z ? p.z : p.y) / tileSize;
            return vertex;
        }
        vertex.s = inPicture(material, chart.x, chart.width, (u - chart.u0) / (chart.u1 - chart.u0));
        vertex.t = inPicture(material, chart.y, chart.height, (v - chart.v0) / (chart.v1 - chart.v0));
        return vertex;
    }
};

// Corners go round so that the triangle's own normal is on the side of theirs.
void addTriangle(Piece& piece, const Vertex& a, const Vertex& b, const Vertex& c) {
    const v4f across = cross(b.position - a.position, c.position - a.position);
    if (length(across) < 1e-8f)
        return;
    if (dot(across, a.normal + b.normal + c.normal) > 0)
        piece.triangles.push_back({a, b, c});
    else
        piece.triangles.push_back({a, c, b});
}

}  // namespace

void Mesh::add(Material material, const Chart& chart, const Skin& skin, const std::vector<f32>& us,
               const std::vector<f32>& vs, bool mirrored) {
    const f32 spanU = us.back() - us.front(), spanV = vs.back() - vs.front();
    const Patch patch{material,      chart,         skin,    us.front() + spanU / 2, vs.front() + spanV / 2,
                      spanU * 1e-3f, spanV * 1e-3f, mirrored};
    Piece& target = piece(material);
    for (size_t i = 0; i + 1 < us.size(); i++)
        for (size_t j = 0; j + 1 < vs.size(); j++) {
            const Vertex a = patch.corner(us[i], vs[j]), b = patch.corner(us[i + 1], vs[j]);
            const Vertex c = patch.corner(us[i + 1], vs[j + 1]), d = patch.corner(us[i], vs[j + 1]);
            addTriangle(target, a, b, c);
            addTriangle(target, a, c, d);
        }
}

void Mesh::addFace(Material material, const Chart& chart, const Skin& skin, const std::vector<Place>& outline,
                   bool mirrored) {
    f32 area = 0;
    for (size_t i = 1; i + 1 < outline.size(); i++)
        area += (outline[i].u - outline[0].u) * (outline[i + 1].v - outline[0].v) -
                (outline[i].v - outline[0].v) * (outline[i + 1].u - outline[0].u);
    const Patch patch{material, chart,   skin, outline[0].u, outline[0].v, std::copysign(1e-3f, area),
                      1e-3f,    mirrored};
    Piece& target = piece(material);
    const Vertex first = patch.corner(outline[0].u, outline[0].v);
    for (size_t i = 1; i + 1 < outline.size(); i++)
        addTriangle(target, first, patch.corner(outline[i].u, outline[i].v),
                    patch.corner(outline[i + 1].u, outline[i + 1].v));
}

void Mesh::move(const v4f& way) {
    for (Piece& each : pieces)
        for (Triangle& triangle : each.triangles)
            for (Vertex& vertex : triangle) {
                v4f& p = vertex.position;
                p = {p.x + way.x, p.y + way.y, p.z + way.z, 1};
            }
}

Piece& Mesh::piece(Material material) {
    for (Piece& each : pieces)
        if (each.material == material && each.shape == shape)
            return each;
    return pieces.emplace_back(Piece{material, shape, {}});
}

Box::Box(const Mesh& mesh) : Box(mesh.pieces[0].triangles[0][0].position) {
    for (const Piece& piece : mesh.pieces)
        for (const Triangle& triangle : piece.triangles)
            for (const Vertex& vertex : triangle)
                include(vertex.position);
}

void Box::include(const v4f& place) {
    low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z), 1};
    high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z), 1};
}

}  // namespace corvanta::samplegen
