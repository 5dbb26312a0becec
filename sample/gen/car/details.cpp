#include <cmath>

#include "sample/gen/car/atlas.h"
#include "sample/gen/car/parts.h"
#include "sample/gen/car/solids.h"

namespace corvanta::samplegen {
namespace {

using List = std::vector<f32>;

// An open pipe with a dark inside.
void addPipe(Mesh& mesh, const Look& look, v4f from, v4f to, v4f across, v4f along, bool fine) {
    const Skin pipe = [&](f32 v, f32 u) {
        return mix(from, to, u) + across * std::cos(v * 2 * pi) + along * std::sin(v * 2 * pi);
    };
    const v4f inside = mix(to, from, 0.1f);
    const List round = steps(fine ? 8 : 4);
    addSkin(mesh, look, Side::Both, pipe, round, {1, 0});
    addSkin(mesh, dark, Side::Both, [&](f32 v, f32 u) { return mix(inside, pipe(v, 1), u); }, round, {0, 1});
}

// Guide plates behind the front wheels, and small wings before the rear ones.
void addAirGuides(Mesh& mesh, bool fine) {
    const auto plate = [](f32 u, f32 v, f32 inwards) {
        const f32 height = 0.16f + 0.14f * smoothStep(0, 0.5f, u) - 0.08f * smoothStep(0.6f, 1, u);
        return at(0.326f + 0.2f * u * u - 0.012f * inwards, 0.075f + v * height, 1.16f - 0.44f * u);
    };
    const List along = {0, 0.4f, 0.75f, 1};
    addSkin(mesh, {Material::Livery, atlas::deflector}, Side::Both,
            [&](f32 u, f32 v) { return plate(u, v, 0); }, along, {0, 1});
    const Look back{Material::Livery, atlas::spot(atlas::deflector)};
    if (fine) {
        addSkin(
            mesh, back, Side::Both, [&](f32 v, f32 u) { return plate(u, v, 1); }, {0, 1}, along);
        addSkin(mesh, back, Side::Both, [&](f32 u, f32 k) { return plate(u, 1, k); }, along, {0, 1});
        addSkin(mesh, back, Side::Both, [&](f32 k, f32 v) { return plate(0, v, k); }, {1, 0}, {0, 1});
    }
    const Span winglet = [](f32 x) {
        return Aerofoil{at(x, 0.39f, -0.80f), at(x, 0.49f, -1.04f), 0.014f, 0.02f};
    };
    const Look paint{Material::Livery, atlas::over(atlas::winglet, 0.4f, 0.68f, 0, 1)};
    addWing(mesh, &paint, fine ? &back : nullptr, Side::Both, winglet, {0.4f, 0.68f},
            fine ? List{0, 0.4f, 1} : List{0, 1});
    addPlates(mesh, {Material::Livery, atlas::over(atlas::wingletPlate, -0.78f, -1.05f, 0.36f, 0.52f)}, back,
              0.68f, 0.01f, {{-0.78f, 0.36f}, {-0.82f, 0.44f}, {-1.05f, 0.52f}, {-1.05f, 0.36f}}, false);
}

}  // namespace

void addMirrors(Mesh& mesh, bool fine) {
    const v4f centre = at(0.43f, 0.745f, 0.56f);
    const Skin shell = [&](f32 u, f32 v) {  // the front half of a flat box with round corners
        const f32 out = std::sin(u * pi / 2), forward = std::cos(u * pi / 2),
                  angle = (v + 1 / 16.0f) * 2 * pi;
        const auto squared = [](f32 x) { return x * (1.5f - 0.5f * x * x); };
        return centre + at(0.068f * out * squared(squared(std::cos(angle))),
                           0.03f * out * squared(squared(std::sin(angle))), 0.05f * forward);
    };
    const List round = steps(fine ? 8 : 4);
    addSkin(mesh, {Material::Livery, atlas::mirror}, Side::Both, shell, steps(fine ? 2 : 1), round);
    const Skin glass = [&](f32 x, f32 y) { return at(centre.x + x, centre.y + y, centre.z + 0.006f); };
    std::vector<Mesh::Place> outline{{0, 0}};  // a fan round its middle
    for (int i = 8; i >= 0; i--) {
        const v4f corner = (shell(1, f32(i) / 8) - centre) * 0.86f;
        outline.push_back({corner.x, corner.y});
    }
    for (const bool mirrored : {false, true})
        if (fine)
            mesh.addFace(Material::Livery, atlas::over(atlas::mirrorGlass, -0.07f, 0.07f, -0.03f, 0.03f),
                         glass, outline, mirrored);
    addRod(mesh, carbon, Side::Both, at(0.25f, 0.62f, 0.55f), at(0.40f, 0.735f, 0.55f), 0.04f, 0.012f, fine);
}

void addRainLight(Mesh& mesh) {
    const v4f least = at(-0.052f, 0.258f, -1.96f), greatest = at(0.052f, 0.384f, -1.83f);
    addBox(mesh, carbon, Side::Right, least, greatest, OuterFace | InnerFace | UpperFace | LowerFace);
    addBox(mesh, {Material::RainLight, Chart{0, 0, textureSide, textureSide}}, Side::Right, least, greatest,
           BackFace);
}

void addDetails(Mesh& mesh, bool fine) {
    addMirrors(mesh, fine);
    addPipe(mesh, carbon, at(0.08f, 0.44f, -1.02f), at(0.16f, 0.60f, -1.30f), {0.038f, 0, 0, 0},
            {0, 0.038f, 0, 0}, fine);
    // Warm air leaves the pods through chimneys.
    addPipe(mesh, {Material::Livery, atlas::chimney}, at(0.44f, 0.38f, -0.42f), at(0.45f, 0.53f, -0.52f),
            {0.035f, 0, 0, 0}, {0, 0, 0.08f, 0}, fine);
    addAirGuides(mesh, fine);

    // Camera above the air box; gearbox and rain light at the back.
    addBox(mesh, {Material::Livery, atlas::cameraPod}, Side::Right, at(-0.1f, 1.025f, -0.50f),
           at(0.1f, 1.047f, -0.41f), All);
    addBox(mesh, carbon, Side::Right, at(-0.02f, 0.92f, -0.50f), at(0.02f, 1.03f, -0.42f),
           OuterFace | InnerFace | FrontFace | BackFace);
    addBox(mesh, carbon, Side::Right, at(-0.08f, 0.10f, -1.84f), at(0.08f, 0.30f, -1.2f),
           OuterFace | InnerFace | LowerFace | BackFace);
    addRainLight(mesh);
}

}  // namespace corvanta::samplegen
