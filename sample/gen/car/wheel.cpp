#include <algorithm>
#include <cmath>

#include "sample/gen/car/atlas.h"
#include "sample/gen/car/parts.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/car/solids.h"

namespace corvanta::samplegen {
namespace {

using List = std::vector<f32>;
constexpr f32 turn = 2 * pi, rimRadius = 0.185f;

// A place on a circle round the axle, starting at the top and going forwards.
v4f around(f32 x, f32 radius, f32 a) {
    return at(x, radius * std::cos(a * turn), radius * std::sin(a * turn));
}

constexpr f32 rimInset = 0.016f;  // m from the tyre's side

int cornersOfWheel(bool fine) { return fine ? 24 : 16; }

// "half" is half of its width.
void addTyre(Mesh& mesh, Side side, f32 half, bool fine) {
    const List round = steps(cornersOfWheel(fine));

    // The profile from the rim over the shoulder to the middle of the tread. Its places in the texture are
    // counted from the edge.
    struct Place {
        f32 v, inwards, radius;
    };
    const Place profile[] = {{0, rimInset, rimRadius}, {0.1f, 0.002f, 0.235f}, {0.2f, 0, 0.285f},
                             {0.25f, 0.01f, 0.313f},   {0.3f, 0.032f, 0.329f}, {0.5f, half, 0.33f}};
    const Skin tyre = [&](f32 a, f32 v) {
        const f32 place = std::clamp(std::min(v, 1 - v), 0.0f, 0.5f);
        const Place* next = profile + 1;
        while (place > next->v)
            next++;
        const Place& last = next[-1];
        const f32 t = (place - last.v) / (next->v - last.v);
        const f32 x = half - last.inwards - t * (next->inwards - last.inwards);
        return around(v < 0.5f ? x : -x, last.radius + t * (next->radius - last.radius), a);
    };
    // Pictures go twice round, that of a sidewall so that its writing can be read on both sides of the car.
    constexpr f32 twice = 2 * textureSide, wall = atlas::sidewallProfile;
    const f32 shoulder = fine ? 0.29f : 0.27f;
    const auto chart = [](f32 width, f32 v0, f32 v1) {
        return Chart{0, 0, width, textureSide, 0, 1, v0, v1};
    };
    addSkin(mesh, {Material::Sidewall, {chart(-twice, 1, 1 - wall), chart(twice, 1, 1 - wall)}}, side, tyre,
            round, fine ? List{1, 0.8f, 1 - shoulder} : List{1, 1 - shoulder});
    addSkin(mesh, {Material::Sidewall, {chart(twice, 0, wall), chart(-twice, 0, wall)}}, side, tyre, round,
            fine ? List{shoulder, 0.2f, 0.1f, 0} : List{shoulder, 0});

    // Far wheels have plain rubber for a tread: the game need not draw the dirt on them.
    const Look tread = fine ? Look{Material::Tread, chart(twice, shoulder, 1 - shoulder)}
                            : Look{Material::Sidewall, Chart{0, 0.87f * textureSide}};
    addSkin(mesh, tread, side, tyre, round, {1 - shoulder, shoulder});
}

// The spokes, with the dark drum behind them.
void addRim(Mesh& mesh, Wheel wheel, Side side, f32 half, bool fine) {
    const int corners = cornersOfWheel(fine);
    const List round = steps(corners);

    const auto addDisc = [&](const Look& look, f32 x, f32 radius, int count, bool outwards) {
        std::vector<Mesh::Place> outline;
        for (int i = 0; i < count; i++) {
            const v4f corner = around(x, radius, f32(outwards ? i : -i) / f32(count));
            outline.push_back({corner.z, corner.y});
        }
        const Skin flat = [x](f32 z, f32 y) { return at(x, y, z); };
        const bool left = side == Side::Left;
        mesh.addFace(look.material, left ? look.charts.left : look.charts.right, flat, outline, left);
    };
    const f32 edge = half - rimInset;
    const Chart disc{0, 0, textureSide, textureSide, -0.19f, 0.19f, 0.19f, -0.19f};
    addDisc({Material::Rim, disc}, fine ? edge - 0.025f : edge, rimRadius, corners, true);
    if (fine) {
        addSkin(mesh, dark, side, [&](f32 a, f32 k) { return around(edge - 0.09f * k, rimRadius, a); }, round,
                {0, 1});
        addDisc(dark, edge - 0.09f, rimRadius, corners, true);
        const Chart middle{textureSide / 2, textureSide / 2, 0, 0};  // of the rim's picture: the nut
        addSkin(mesh, {Material::Rim, middle}, side,
                [&](f32 a, f32 k) { return around(edge - 0.025f + 0.02f * k, 0.028f * (1 - k), a); },
                steps(6), {0, 1});
    }

    // What carries the wheel doesn't turn with it.
    constexpr const char* carriers[] = {"Scoop_L", "Scoop_R", "RearRightWheel_inner", "RearLeftWheel_inner"};
    mesh.shape = carriers[int(wheel)];
    addDisc(dark, -edge, rimRadius, fine ? corners : 12, false);
    if (fine)
        addBox(mesh, {Material::Carbon}, side, at(-half - 0.035f, -0.07f, 0.02f), at(-edge, 0.09f, 0.15f),
               All);
}

}  // namespace

v4f wheelCentre(Wheel wheel) {
    constexpr f32 places[][2] = {{-0.73f, 1.705f}, {0.73f, 1.705f}, {0.71f, -1.395f}, {-0.71f, -1.395f}};
    return at(places[int(wheel)][0], 0.325f, places[int(wheel)][1]);
}

Mesh makeWheel(Wheel wheel, bool fine) {
    const bool front = wheel == Wheel::FrontLeft || wheel == Wheel::FrontRight;
    const Side side = wheel == Wheel::FrontRight || wheel == Wheel::RearRight ? Side::Right : Side::Left;
    const f32 half = front ? 0.155f : 0.185f;
    Mesh mesh;
    addTyre(mesh, side, half, fine);
    addRim(mesh, wheel, side, half, fine);
    return mesh;
}

}  // namespace corvanta::samplegen
