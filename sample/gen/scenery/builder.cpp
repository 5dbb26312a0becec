#include "sample/gen/scenery/builder.h"

#include <cmath>

#include "platform/numbers.h"

namespace corvanta::samplegen::park {

using platform::safeNormalise;

Builder Builder::moved(v4f by, f32 turn) const {
    const f32 sine = std::sin(turn), cosine = std::cos(turn);
    Builder other = *this;
    other.frame = Matrix{{cosine, 0, -sine, 0}, upwards, {sine, 0, cosine, 0}, {by.x, by.y, by.z, 1}} * frame;
    return other;
}

Builder Builder::stretched(f32 across, f32 along) const {
    Builder other = *this;
    other.frame = Matrix{{across}, upwards, {0, 0, along}, {0, 0, 0, 1}} * frame;
    return other;
}

Builder Builder::tinted(Colour colour) const {
    Builder other = *this;
    other.tint = colour;
    return other;
}

Builder Builder::shaded(f32 light) const { return tinted(shade(tint, light)); }

Builder Builder::inDetail(u16 detailClass) const {
    Builder other = *this;
    other.detail = detailClass;
    return other;
}

Builder Builder::lit(Lighting kind) const {
    Builder other = *this;
    other.lighting = kind;
    return other;
}

void Builder::quad(Material material, const std::array<v4f, 4>& places, std::optional<Patch> patch) const {
    const v4f right = safeNormalise(places[1] - places[0]);
    const v4f normal = safeNormalise(cross(places[2] + places[3] - places[0] - places[1], right));
    const v4f up = cross(right, normal);
    const Point size = scene->look(material).size;
    std::array<Corner, 4> corners;
    for (size_t i = 0; i < corners.size(); i++) {
        const Point uv = patch ? Point{i % 2 ? patch->right : patch->left, i / 2 ? patch->top : patch->bottom}
                               : Point{dot(places[i], right) / size.x, -dot(places[i], up) / size.y};
        corners[i] = {toWorld(places[i]), uv, tint, safeNormalise(toWorldDirection(normal))};
    }
    scene->add(material, lighting, corners);
    if (detail)
        scene->faces.back().detail = *detail;
}

void Builder::wall(Material material, v4f left, v4f right, f32 height, std::optional<Patch> patch) const {
    quad(material, {left, right, left + upwards * height, right + upwards * height}, patch);
}

void Builder::panel(Material material, v4f foot, f32 width, f32 height, Patch patch) const {
    wall(material, foot - v4f{width / 2}, foot + v4f{width / 2}, height, patch);
}

void Builder::fitting(paint::Fitting kind, v4f foot, f32 width, f32 height) const {
    constexpr v4f proud{0, 0, -0.07f};  // or the wall would show through it from afar
    panel(Material::Fittings, foot + proud, width, height, Patch::cell(int(kind), 4, 2));
}

void Builder::walls(Material material, v4f min, v4f max) const {
    const v4f feet[] = {min, {max.x, min.y, min.z}, {max.x, min.y, max.z}, {min.x, min.y, max.z}};
    for (size_t i = 0; i < std::size(feet); i++)
        wall(material, feet[i], feet[(i + 1) % 4], max.y - min.y);
}

void Builder::box(Material material, v4f min, v4f max) const {
    walls(material, min, max);
    quad(material, {v4f{min.x, max.y, min.z}, {max.x, max.y, min.z}, {min.x, max.y, max.z}, max});
}

void Builder::slab(Material material, v4f min, v4f max) const {
    box(material, min, max);
    quad(material, {v4f{min.x, min.y, max.z}, {max.x, min.y, max.z}, min, {max.x, min.y, min.z}});
}

void Builder::beam(Material material, v4f from, v4f to, f32 thickness) const {
    const v4f along = safeNormalise(to - from);
    const v4f side =
        safeNormalise(cross(along, std::abs(along.y) > 0.9f ? v4f{0, 0, 1} : upwards)) * (thickness / 2);
    const v4f back = cross(side, along);
    const v4f edges[] = {-side - back, side - back, side + back, back - side};
    for (size_t i = 0; i < std::size(edges); i++) {
        const v4f left = edges[i], right = edges[(i + 1) % 4];
        quad(material, {from + left, from + right, to + left, to + right});
    }
}

void Builder::lathe(Material material, int sides, std::initializer_list<Point> outline) const {
    const auto at = [sides](Point point, int side) {
        const f32 angle = 2 * pi * (f32(side) - 0.5f) / f32(sides);
        return v4f{point.x * std::sin(angle), point.y, -point.x * std::cos(angle)};
    };
    for (int side = 0; side < sides; side++)
        for (const Point* low = outline.begin(); low + 1 != outline.end(); low++)
            quad(material, {at(low[0], side), at(low[0], side + 1), at(low[1], side), at(low[1], side + 1)});
}

void Builder::gables(Material material, const Roof& roof) const {
    for (const f32 end : {-1.0f, 1.0f}) {
        const f32 x = end * roof.width / 2, z = end * roof.depth / 2;
        const v4f apex{x, roof.ridge, 0};
        quad(material, {v4f{x, roof.eaves, -z}, {x, roof.eaves, z}, apex, apex});
    }
}

void Builder::slopes(Material material, const Roof& roof) const {
    const f32 low = roof.eaves - roof.overhang * (roof.ridge - roof.eaves) / (roof.depth / 2);
    for (const f32 side : {-1.0f, 1.0f}) {
        const f32 x = side * (roof.width / 2 + roof.overhang), z = -side * (roof.depth / 2 + roof.overhang);
        quad(material, {v4f{-x, low, z}, {x, low, z}, {-x, roof.ridge, 0}, {x, roof.ridge, 0}});
    }
}

}  // namespace corvanta::samplegen::park
