#include "sample/gen/car/atlas.h"
#include "sample/gen/car/parts.h"
#include "sample/gen/car/solids.h"

namespace corvanta::samplegen {
namespace {

using List = std::vector<f32>;

}  // namespace

Mesh makeFrontWing(bool fine) {
    constexpr f32 halfSpan = 0.7f, flapStart = 0.16f;
    const Look plain{Material::Livery, atlas::spot(atlas::frontFlap)};
    Mesh mesh;

    // The main plane is lower under the nose and swept back towards its ends.
    const Span plane = [](f32 x) {
        const f32 out = std::abs(x), rise = 0.03f * smoothStep(0.12f, 0.34f, out);
        const f32 back = 0.05f * smoothStep(0.2f, halfSpan, out);
        return Aerofoil{at(x, 0.1f + rise, 2.75f - back), at(x, 0.105f + rise, 2.46f - back), 0.035f, 0.014f};
    };
    const Look top{Material::Livery, atlas::over(atlas::frontWing, -halfSpan, halfSpan, 0, 1)};
    const List across = fine ? List{-halfSpan, -0.34f, -0.23f, -0.12f, 0.12f, 0.23f, 0.34f, halfSpan}
                             : List{-halfSpan, -0.34f, -0.12f, 0.12f, 0.34f, halfSpan};
    addWing(mesh, &top, &carbon, Side::Right, plane, across,
            fine ? List{0, 0.05f, 0.2f, 0.55f, 1} : List{0, 0.2f, 1});

    // Two flaps behind it, between the nose and the end plates.
    for (const f32 i : {0.0f, 1.0f}) {
        const Span flap = [i](f32 x) {
            const f32 inwards = 1 - smoothStep(flapStart, 0.42f, x), lead = 2.475f - 0.06f * i;
            const f32 back = 0.05f * smoothStep(0.2f, halfSpan, x);
            return Aerofoil{at(x, 0.132f + 0.0415f * i - (0.027f + 0.013f * i) * inwards, lead - back),
                            at(x, 0.185f + 0.06f * i - 0.04f * inwards, lead - 0.1f + 0.03f * i - back),
                            0.012f, 0.008f};
        };
        const Look paint{Material::Livery, atlas::over(atlas::frontFlap, flapStart, halfSpan, 0, 1)};
        addWing(mesh, &paint, fine ? &plain : nullptr, Side::Both, flap,
                fine ? List{flapStart, 0.42f, halfSpan} : List{flapStart, halfSpan},
                fine ? List{0, 0.4f, 1} : List{0, 1});
    }

    const Look outside{Material::Livery,
                       {atlas::over(atlas::frontPlateRight, 2.72f, 2.28f, 0.05f, 0.28f),
                        atlas::over(atlas::frontPlateLeft, 2.72f, 2.28f, 0.05f, 0.28f)}};
    std::vector<Mesh::Place> outline{{2.72f, 0.06f}, {2.72f, 0.13f}, {2.62f, 0.19f}, {2.52f, 0.245f},
                                     {2.42f, 0.27f}, {2.30f, 0.27f}, {2.30f, 0.06f}};
    if (!fine)
        outline.erase(outline.begin() + 2);
    addPlates(mesh, outside, plain, halfSpan, 0.014f, outline, fine);
    if (fine)
        addBox(mesh, carbon, Side::Both, at(halfSpan, 0.055f, 2.32f), at(halfSpan + 0.04f, 0.065f, 2.68f),
               All & ~InnerFace);

    // Pylons to the nose.
    addBox(mesh, {Material::Livery, atlas::pylon}, Side::Both, at(0.055f, 0.11f, 2.44f),
           at(0.071f, 0.29f, 2.58f), OuterFace | InnerFace | FrontFace | BackFace);
    return mesh;
}

Mesh makeRearWing(bool fine) {
    constexpr f32 halfSpan = 0.48f;
    const Look plain{Material::Livery, atlas::spot(atlas::rearFlap)};
    Mesh mesh;

    const auto add = [&](const Chart& chart, const Span& span, const List& chord,
                         const Look& underside = carbon, bool divided = false) {
        const Look top{Material::Livery, atlas::over(chart, -halfSpan, halfSpan, 0, 1)};
        addWing(mesh, &top, &underside, Side::Right, span,
                divided ? List{-halfSpan, -0.36f, 0.36f, halfSpan} : List{-halfSpan, halfSpan}, chord);
    };
    add(
        atlas::rearMain,
        [](f32 x) {
            return Aerofoil{at(x, 0.79f, -1.6f), at(x, 0.80f, -1.86f), 0.03f, 0.025f};
        },
        fine ? List{0, 0.03f, 0.1f, 0.22f, 0.4f, 0.6f, 0.8f, 1} : List{0, 0.05f, 0.2f, 0.4f, 0.7f, 1}, plain);
    add(
        atlas::rearFlap,
        [](f32 x) {
            return Aerofoil{at(x, 0.785f, -1.865f), at(x, 0.95f, -1.95f), 0.016f, 0.012f};
        },
        fine ? List{0, 0.04f, 0.12f, 0.3f, 0.5f, 0.75f, 1} : List{0, 0.1f, 0.3f, 0.6f, 1},
        {Material::Livery, atlas::over(atlas::rearFlapBack, -halfSpan, halfSpan, 0, 1)}, fine);
    add(
        atlas::rearLower,
        [](f32 x) {
            return Aerofoil{at(x, 0.41f, -1.70f), at(x, 0.45f, -1.88f), 0.022f, 0.015f};
        },
        fine ? List{0, 0.04f, 0.12f, 0.3f, 0.5f, 0.75f, 1} : List{0, 0.4f, 1});

    const Look outside{Material::Livery,
                       {atlas::over(atlas::rearPlateRight, -1.5f, -2, 0.39f, 0.97f),
                        atlas::over(atlas::rearPlateLeft, -1.5f, -2, 0.39f, 0.97f)}};
    std::vector<Mesh::Place> outline{{-1.64f, 0.40f}, {-1.56f, 0.48f}, {-1.52f, 0.78f}, {-1.53f, 0.87f},
                                     {-1.58f, 0.94f}, {-1.99f, 0.96f}, {-1.99f, 0.52f}, {-1.92f, 0.40f}};
    if (!fine)
        outline.erase(outline.begin() + 3);
    const Look inside{Material::Livery, atlas::over(atlas::innerPlate, -1.5f, -2, 0.39f, 0.97f)};
    addPlates(mesh, outside, inside, halfSpan, 0.016f, outline, fine);
    addBox(mesh, plain, Side::Right, at(-halfSpan, 0.945f, -1.955f), at(halfSpan, 0.958f, -1.95f),
           fine ? FrontFace | BackFace : BackFace);

    // Pylons carry the whole wing.
    addBox(mesh, carbon, Side::Both, at(0.04f, 0.3f, -1.84f), at(0.052f, 0.43f, -1.74f),
           fine ? OuterFace | InnerFace | FrontFace | BackFace : OuterFace);
    return mesh;
}

}  // namespace corvanta::samplegen
