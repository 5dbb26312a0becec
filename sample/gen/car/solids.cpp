#include "sample/gen/car/solids.h"

#include <cmath>

#include "sample/gen/car/atlas.h"

namespace corvanta::samplegen {

std::vector<f32> steps(int count) {
    std::vector<f32> places;
    for (int i = 0; i <= count; i++)
        places.push_back(f32(i) / f32(count));
    return places;
}

void addSkin(Mesh& mesh, const Look& look, Side side, const Skin& skin, const std::vector<f32>& us,
             const std::vector<f32>& vs) {
    if (side != Side::Left)
        mesh.add(look.material, look.charts.right, skin, us, vs);
    if (side != Side::Right)
        mesh.add(look.material, look.charts.left, skin, us, vs, true);
}

void addRod(Mesh& mesh, const Look& look, Side side, v4f from, v4f to, f32 width, f32 height, bool fine) {
    constexpr f32 turn = 2 * pi;
    const Skin round = [&](f32 u, f32 v) {
        return mix(from, to, u) + at(0, std::cos(v * turn) * height / 2, std::sin(v * turn) * width / 2);
    };
    const Skin flat = [&](f32 u, f32 v) { return mix(from, to, u) + at(0, 0, (v - 0.5f) * width); };
    if (fine)
        addSkin(mesh, look, side, round, {0, 1}, {1, 0.75f, 0.5f, 0.25f, 0});
    else
        addSkin(mesh, look, side, flat, {0, 1}, {1, 0});
}

void addBox(Mesh& mesh, const Look& look, Side side, v4f least, v4f greatest, int faces) {
    const v4f size = greatest - least;
    const auto face = [&](Face which, v4f corner, v4f du, v4f dv) {
        if (faces & which)
            addSkin(mesh, look, side, [&](f32 u, f32 v) { return corner + du * u + dv * v; }, {0, 1}, {0, 1});
    };
    const v4f x{size.x, 0, 0, 0}, y{0, size.y, 0, 0}, z{0, 0, size.z, 0};
    face(OuterFace, least + x, y, z);
    face(InnerFace, least, z, y);
    face(UpperFace, least + y, z, x);
    face(LowerFace, least, x, z);
    face(FrontFace, least + z, x, y);
    face(BackFace, least, y, x);
}

void addPlates(Mesh& mesh, const Look& outside, const Look& inside, f32 x, f32 thickness,
               const std::vector<Mesh::Place>& outline, bool edges) {
    const Skin outer = [&](f32 z, f32 y) { return at(x + thickness / 2, y, z); };
    const Skin inner = [&](f32 z, f32 y) { return at(x - thickness / 2, y, z); };
    const std::vector<Mesh::Place> turned(outline.rbegin(), outline.rend());
    mesh.addFace(outside.material, outside.charts.right, outer, turned);
    mesh.addFace(outside.material, outside.charts.left, outer, turned, true);
    for (const bool mirrored : {false, true})
        mesh.addFace(inside.material, inside.charts.right, inner, outline, mirrored);

    for (size_t i = 0; edges && i < outline.size(); i++) {
        const Mesh::Place &a = outline[i], &b = outline[(i + 1) % outline.size()];
        const Skin edge = [&](f32 u, f32 v) {
            return mix(at(x, a.v, a.u), at(x, b.v, b.u), u) + at(thickness * (v - 0.5f), 0, 0);
        };
        addSkin(mesh, {inside.material, atlas::spot(inside.charts.right)}, Side::Both, edge, {0, 1}, {1, 0});
    }
}

void addWing(Mesh& mesh, const Look* upper, const Look* lower, Side side, const Span& span,
             const std::vector<f32>& xs, const std::vector<f32>& chord) {
    const auto skin = [&](f32 way) {
        return [&span, way](f32 x, f32 c) {
            const Aerofoil foil = span(x);
            const f32 rounded = std::sqrt(std::max(c, 0.0f)) - c;  // 0.25 at a quarter of the chord
            return mix(foil.lead, foil.trail, c) +
                   at(0, way * foil.thickness * 2 * rounded - foil.camber * 4 * c * (1 - c), 0);
        };
    };
    if (upper)
        addSkin(mesh, *upper, side, skin(1), xs, chord);
    if (lower)
        addSkin(mesh, *lower, side, skin(-1), xs, {chord.rbegin(), chord.rend()});
}

}  // namespace corvanta::samplegen
