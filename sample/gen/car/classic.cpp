// The car of an earlier time: a cigar with an open engine behind the driver, and small wings.

#include <cmath>

#include "sample/gen/car/atlas.h"
#include "sample/gen/car/parts.h"
#include "sample/gen/car/shapes.h"

namespace corvanta::samplegen {
namespace {

using List = std::vector<f32>;

const Look metal{Material::Metal};

// A round pipe along a path that never runs across the car. Its radius goes from the first to the last.
void addTube(Mesh& mesh, const Look& look, Side side, const std::function<v4f(f32)>& way, int lengths,
             f32 firstRadius, f32 lastRadius, bool fine) {
    const Skin skin = [&](f32 v, f32 u) {
        const v4f along = way(u + 0.01f) - way(u - 0.01f);
        const v4f across = cross(along, {1, 0, 0, 0}), second = cross(along, across);
        const f32 radius = firstRadius + (lastRadius - firstRadius) * u;
        return way(u) + across * (radius * std::cos(v * 2 * pi) / length(across)) +
               second * (radius * std::sin(v * 2 * pi) / length(second));
    };
    const List round = steps(fine ? 8 : 3);
    addSkin(mesh, look, side, skin, round, steps(lengths));
    if (fine)
        addSkin(mesh, dark, side, [&](f32 v, f32 k) { return mix(skin(v, 1), way(0.97f), k); }, round,
                {0, 1});
}

void addTail(Mesh& mesh, const Hull& cigar, bool fine) {
    constexpr f32 front = -0.25f, back = -1.85f;
    const Skin skin = [&](f32 z, f32 v) { return cigar.point(z, v); };
    const Look paint{Material::Livery,
                     {atlas::over(atlas::coverRight, front, back, 0.18f, 1),
                      atlas::over(atlas::coverLeft, front, back, 0.18f, 1)}};
    const List along =
        fine ? List{front, -0.45f, -0.7f, -1, -1.3f, -1.6f, back} : List{front, -0.7f, -1.3f, back};
    const List around = fine ? List{0.18f, 0.27f, 0.36f, 0.58f, 0.635f, seam, 0.745f, 0.8f, 1}
                             : List{0.18f, 0.36f, 0.58f, seam, 0.8f, 1};
    addSkin(mesh, paint, Side::Both, skin, along, around);
    addSkin(mesh, carbon, Side::Both, skin, along, {0, 0.18f});
    addSkin(
        mesh, dark, Side::Both, [&](f32 k, f32 v) { return mix(skin(back, v), at(0, 0.32f, back), k); },
        {0, 1}, around);
}

// Eight intake trumpets, two long exhausts, and the hoop over the driver's head.
void addEngine(Mesh& mesh, bool fine) {
    for (int i = 0; i < 4; i++) {
        const f32 z = -0.62f - 0.115f * f32(i), y = 0.6f - 0.012f * f32(i);
        addTube(
            mesh, metal, Side::Both, [&](f32 u) { return at(0.07f + 0.03f * u, y + 0.17f * u, z); }, 1,
            0.028f, 0.042f, fine);
    }
    const auto exhaust = [](f32 u) {
        return at(0.3f - 0.14f * smoothStep(0.1f, 0.8f, u), 0.42f + 0.13f * smoothStep(0, 0.5f, u),
                  -0.95f - 1.05f * u);
    };
    addTube(mesh, metal, Side::Both, exhaust, fine ? 5 : 2, 0.03f, 0.042f, fine);

    const Skin hoop = [](f32 a, f32 v) {
        const f32 tube = 0.018f * std::cos(v * 2 * pi);
        return at((0.17f + tube) * std::sin(a * pi / 2), 0.62f + (0.34f + tube) * std::cos(a * pi / 2),
                  -0.33f - 0.018f * std::sin(v * 2 * pi));
    };
    addSkin(mesh, metal, Side::Both, hoop, steps(fine ? 5 : 2), steps(fine ? 6 : 3));
}

// The nose ends in the radiator's oval mouth.
Mesh makeClassicNose(const Hull& cigar, bool fine) {
    constexpr f32 tip = 2.55f, back = noseBack;
    const Skin skin = [&](f32 z, f32 v) { return cigar.point(z, v); };
    const List along = fine ? List{tip, 2.48f, 2.35f, 2.1f, 1.75f, back} : List{tip, 2.2f, back};
    const List upper = fine ? List{seam, 0.745f, 0.8f, 1} : List{seam, 0.8f, 1};
    const List flank =
        fine ? List{0.18f, 0.27f, 0.36f, 0.58f, 0.635f, seam} : List{0.18f, 0.36f, 0.58f, seam};
    Mesh mesh;
    addSkin(mesh,
            {Material::Livery,
             {atlas::over(atlas::noseTopRight, tip, back, seam, 1),
              atlas::over(atlas::noseTopLeft, tip, back, seam, 1)}},
            Side::Both, skin, along, upper);
    addSkin(mesh, {Material::Livery, atlas::over(atlas::noseSide, tip, back, 0.18f, seam)}, Side::Both, skin,
            along, flank);
    addSkin(mesh, {Material::Livery, atlas::over(atlas::noseBottom, tip, back, 0, 0.18f)}, Side::Both, skin,
            along, {0, 0.18f});

    List round{0};
    round.insert(round.end(), flank.begin(), flank.end() - 1);
    round.insert(round.end(), upper.begin(), upper.end());
    addSkin(
        mesh, dark, Side::Both, [&](f32 k, f32 v) { return mix(skin(tip, v), at(0, 0.27f, tip - 0.1f), k); },
        {1, 0}, round);
    return mesh;
}

// A fin on each side of the nose.
Mesh makeClassicFins(bool fine) {
    constexpr f32 root = 0.15f, tip = 0.6f;
    const Span fin = [](f32 x) {
        return Aerofoil{at(x, 0.22f, 2.42f - 0.12f * x), at(x, 0.28f, 2.12f), 0.025f, 0.015f};
    };
    const Look paint{Material::Livery, atlas::over(atlas::frontFlap, root, tip, 0, 1)};
    Mesh mesh;
    addWing(mesh, &paint, &carbon, Side::Both, fin, {root, tip},
            fine ? List{0, 0.06f, 0.25f, 0.6f, 1} : List{0, 0.25f, 1});
    addPlates(mesh,
              {Material::Livery,
               {atlas::over(atlas::frontPlateRight, 2.4f, 2.08f, 0.16f, 0.33f),
                atlas::over(atlas::frontPlateLeft, 2.4f, 2.08f, 0.16f, 0.33f)}},
              carbon, tip, 0.01f, {{2.38f, 0.18f}, {2.38f, 0.25f}, {2.1f, 0.32f}, {2.1f, 0.18f}}, fine);
    return mesh;
}

// One plane on two stays.
Mesh makeClassicWing(bool fine) {
    constexpr f32 halfSpan = 0.48f;
    const Span plane = [](f32 x) {
        return Aerofoil{at(x, 0.81f, -1.62f), at(x, 0.95f, -1.93f), 0.035f, 0.025f};
    };
    const Look top{Material::Livery, atlas::over(atlas::rearMain, -halfSpan, halfSpan, 0, 1)};
    const Look under{Material::Livery, atlas::over(atlas::rearFlapBack, -halfSpan, halfSpan, 0, 1)};
    Mesh mesh;
    addWing(mesh, &top, &under, Side::Right, plane, {-halfSpan, halfSpan},
            fine ? List{0, 0.04f, 0.12f, 0.3f, 0.5f, 0.75f, 1} : List{0, 0.2f, 1});
    addPlates(mesh,
              {Material::Livery,
               {atlas::over(atlas::rearPlateRight, -1.55f, -2, 0.7f, 1),
                atlas::over(atlas::rearPlateLeft, -1.55f, -2, 0.7f, 1)}},
              {Material::Livery, atlas::over(atlas::innerPlate, -1.55f, -2, 0.7f, 1)}, halfSpan, 0.01f,
              {{-1.57f, 0.78f}, {-1.57f, 0.88f}, {-1.98f, 0.97f}, {-1.98f, 0.78f}}, fine);
    addTube(
        mesh, metal, Side::Both,
        [](f32 u) { return at(0.05f + 0.03f * u, 0.4f + 0.43f * u, -1.62f - 0.12f * u); }, 1, 0.014f, 0.014f,
        fine);
    return mesh;
}

}  // namespace

std::vector<Mesh> makeClassicCar(bool fine) {
    const Hull cigar(readTables("tables/shapes.txt").at("cigar"));
    Mesh body;
    addTub(body, cigar, fine, Flanks::Bare);
    addTail(body, cigar, fine);
    addEngine(body, fine);
    addMirrors(body, fine);
    addRainLight(body);
    addSuspension(body, metal, fine);
    return {body, makeClassicNose(cigar, fine), makeClassicFins(fine), makeClassicWing(fine)};
}

}  // namespace corvanta::samplegen
