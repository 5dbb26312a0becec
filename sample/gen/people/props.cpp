#include "sample/gen/people/props.h"

namespace corvanta::samplegen::people {

void writePlainTexture(const std::string& folder) {
    writeTexture(folder + '/' + plainTexture + ".mip", Picture(16, 16, {1, 1, 1}), Levels::One);
}

Surface panel(f32 width, f32 height, const Finish& finish, const Matrix& place) {
    const auto corner = [=](f32 s, f32 t) {
        return SkinVertex{.position = {(0.5f - s) * width, (0.5f - t) * height, 0, 1},
                          .s = s,
                          .t = t,
                          .normal = {0, 0, 1, 0}};
    };
    Surface surface{finish};
    surface.stitch(std::array{corner(0, 1), corner(1, 1)}, std::array{corner(0, 0), corner(1, 0)});
    surface.move(place);
    return surface;
}

Surface box(v4f halfSides, Colour colour, const Matrix& place) {
    const Matrix stretch{{halfSides.x, 0, 0, 0}, {0, halfSides.y, 0, 0}, {0, 0, halfSides.z, 0}};
    Surface surface;
    for (const Matrix& face :
         {turned(0, 0), turned(0, 90), turned(0, 180), turned(0, 270), turned(90, 0), turned(-90, 0)}) {
        Surface side = panel(2, 2, {}, placed({0, 0, 1}) * face * stretch);
        side.change([&](SkinVertex& v) {
            v.normal = face.r2;
            v.colour = colour;
        });
        surface.add(side);
    }
    surface.move(place);
    return surface;
}

Surface lathe(const std::vector<LathePoint>& outline, int sides, const Matrix& place) {
    constexpr f32 sharpestSmooth = 0.64f;  // cosine
    const int bands = int(outline.size()) - 1;
    const auto normalOf = [&](int band) {  // outwards and up
        return unit({outline[band + 1].y - outline[band].y, outline[band].radius - outline[band + 1].radius});
    };
    const auto ringOf = [&](int band, int end) {
        v4f normal = normalOf(band);
        if (const int neighbour = band + 2 * end - 1;
            neighbour >= 0 && neighbour < bands && dot(normal, normalOf(neighbour)) > sharpestSmooth)
            normal = unit(normal + normalOf(neighbour));
        const LathePoint& at = outline[band + end];
        Ring ring;
        for (int i = 0; i <= sides; i++) {
            const f32 s = f32(i) / f32(sides);
            const v4f out = onRing(s, 1, 1, -1);
            ring.push_back(
                {.position = {out.x * at.radius, at.y, out.z * at.radius, 1},
                 .s = s,
                 .t = (outline.back().y - at.y) / std::max(outline.back().y - outline.front().y, 1e-4f),
                 .normal = {out.x * normal.x, normal.y, out.z * normal.x, 0},
                 .colour = outline[band].colour});
        }
        return ring;
    };
    Surface surface;
    for (int band = 0; band < bands; band++)
        surface.stitch(ringOf(band, 0), ringOf(band, 1));
    surface.move(place);
    return surface;
}

Surface rod(v4f from, v4f to, f32 radius, Colour colour, int sides) {
    const f32 reach = length(to - from);
    const Matrix along = turned(90, 0) * placed(from, Matrix::FromDirections(unit(to - from), {0, 1, 0, 0}));
    return lathe({{0, 0, colour}, {radius, 0, colour}, {radius, reach, colour}, {0, reach, colour}}, sides,
                 along);
}

Surface groundShadow(f32 radius) {
    constexpr f32 lift = 0.02f, depth = 0.5f, core = 0.45f;
    Surface patch = lathe({{radius, lift}, {core * radius, lift}, {0, lift}}, 8);
    patch.change([radius](SkinVertex& v) {
        const f32 fromMiddle = std::hypot(v.position.x, v.position.z) / radius;
        v.colour = {0.02f, 0.03f, 0.06f, depth * (1 - fromMiddle * fromMiddle)};
    });
    return patch;
}

Surface wheelGun(Colour body) {
    constexpr Colour rubber{0.1f, 0.1f, 0.11f}, steel{0.78f, 0.8f, 0.84f};
    constexpr f32 tip = wheelGunSocket.y, axis = wheelGunSocket.z;
    Surface gun = lathe({{0, tip + 0.02f, rubber},
                         {0.036f, tip, steel},
                         {0.036f, tip + 0.07f, steel},
                         {0.018f, tip + 0.08f, rubber},
                         {0.018f, -0.15f, steel},
                         {0.046f, -0.11f, body},
                         {0.05f, 0.03f, rubber},
                         {0.035f, 0.06f, rubber},
                         {0, 0.06f}},
                        8, placed({0, 0, axis}));
    gun.add(rod({0, 0.008f, -0.065f}, {0, -0.01f, axis}, 0.019f, rubber, 5));
    gun.add(rod({0, -0.09f, axis}, {-0.16f, -0.09f, axis}, 0.015f, rubber, 5));
    return gun;
}

Matrix wheelGunSecondGrip() { return placed({-0.11f, -0.09f, wheelGunSocket.z}, turned(0, 90)); }

}  // namespace corvanta::samplegen::people
