#include "sample/gen/people/helmet.h"

#include "sample/gen/people/painting.h"

namespace corvanta::samplegen::people {

Surface helmetSurface(const Finish& finish, Detail detail) {
    constexpr struct {
        f32 y, halfWidth, front, back;
        bool far;
    } cuts[] = {{-0.05f, 0, 0, 0, true},
                {-0.062f, 0.092f, 0.128f, -0.098f, true},
                {-0.03f, 0.108f, 0.152f, -0.114f, false},
                {0.02f, 0.119f, 0.153f, -0.128f, true},
                {0.07f, 0.122f, 0.143f, -0.136f, false},
                {0.115f, 0.116f, 0.131f, -0.131f, true},
                {0.155f, 0.096f, 0.104f, -0.112f, false},
                {0.182f, 0.068f, 0.07f, -0.082f, true},
                {0.199f, 0.035f, 0.032f, -0.046f, false},
                {helmetTop, 0, -0.007f, -0.007f, true}};
    constexpr int cornersOf[] = {8, 16, 32};
    const int corners = cornersOf[int(detail)];

    std::vector<Ring> rings;
    for (const auto& cut : cuts) {
        if (detail == Detail::Far && !cut.far)
            continue;
        Ring& ring = rings.emplace_back();
        for (int i = 0; i <= corners; i++) {
            const f32 s = f32(i) / f32(corners);
            v4f p = onRing(s, cut.halfWidth, cut.front, cut.back, detail == Detail::Far ? 2.5f : 2);
            p.y = cut.y - 0.12f * p.z * smoothStep(0.02f, -0.06f, cut.y);  // the rim falls towards the chin
            ring.push_back(
                {p, s, std::max((helmetTop - cut.y) / (helmetTop - helmetBottom), 1.0f / skinTexels)});
        }
    }
    Surface helmet{finish};
    helmet.loft(rings);
    smoothNormals(helmet);
    return helmet;
}

Colour withHelmetFittings(Colour shell, f32 s, f32 t) {
    constexpr Colour rubber{0.07f, 0.07f, 0.08f}, glass{0.06f, 0.08f, 0.13f}, sky{0.5f, 0.66f, 0.85f};
    const f32 y = std::lerp(helmetTop, helmetBottom, t),
              fromFront = std::abs(std::remainder(s - 0.25f, 1.0f)) * 360;
    const f32 visor =
        std::pow(fromFront / 74, 5.0f) + std::pow(std::abs(y - 0.066f) / 0.04f, 3.5f);  // 1 at its edge
    const bool isVent =
        within(y, -0.022f, -0.002f) && fromFront < 20 && std::fmod(fromFront + 2.5f, 8.0f) < 5;
    if (visor < 0.8f)
        return mix(glass, sky,
                   0.55f * bell((y - 0.086f + fromFront * 0.0001f) / 0.011f, (s - 0.22f) * 9) +
                       0.12f * smoothStep(0.05f, 0.1f, y));
    if (visor < 1.25f || y < -0.052f || isVent || std::hypot((fromFront - 84) / 5, (y - 0.072f) / 0.011f) < 1)
        return rubber;
    return shade(shell, 0.85f + 0.15f * smoothStep(-0.06f, 0.08f, y));
}

Picture paintHelmet(Colour shell, Colour crown, Colour stripe) {
    return drawPicture(skinTexels, skinTexels, [=](f32 s, f32 t) {
        const f32 y = std::lerp(helmetTop, helmetBottom, t),
                  fromFront = std::abs(std::remainder(s - 0.25f, 1.0f)) * 360;
        const f32 swoosh = y - along({{60, 0.128f}, {110, 0.105f}, {180, 0.06f}}, fromFront);
        return withHelmetFittings(swoosh > 0.014f ? crown : swoosh > 0 ? stripe : shell, s, t);
    });
}

}  // namespace corvanta::samplegen::people
