// What turns with the camera but never comes nearer.

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/numbers.h"
#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/paint/panorama.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 farAway = 1000;  // metres
constexpr LandscapeDrawRecord unfaded{.flags = LandscapeDrawRecord::unfaded | LandscapeDrawRecord::daylit};

Material addLook(Site& site, std::function<Picture()> paint) {
    site.scene.looks.push_back({LL_Distant, 0, {1, 1}, 0, unfaded});
    site.scene.looks.back().paint = std::move(paint);
    return Material(site.scene.looks.size() - 1);
}

v4f direction(f32 round, f32 degrees) {
    const f32 angle = 2 * pi * round, height = degrees * pi / 180;
    return {std::cos(height) * std::sin(angle), std::sin(height), std::cos(height) * std::cos(angle)};
}

// The air's colour in a direction: thick at the horizon.
Colour airTowards(const Light& light, v4f way) {
    const f32 degrees = std::max(std::asin(way.y) * 180 / pi, 0.0f);
    const f32 everywhere = 0.5f * std::max(light.veil - 0.3f, 0.0f);
    return withAlpha(light.air, std::lerp(everywhere, light.veil,
                                          std::exp(-degrees / (7 + 50 * light.veil * light.veil))));
}

// The sun's glow in a direction, when the sun is low.
Colour glowTowards(const Light& light, v4f way) {
    const f32 nearSun = std::max(0.0f, dot(way, light.towardsSun)), low = 1 - light.towardsSun.y;
    return withAlpha(light.glow,
                     low * low * (0.5f * std::pow(nearSun, 3.0f) + 0.45f * std::pow(nearSun, 24.0f)));
}

// A dome whose colours are those of its corners.
void veil(Site& site, Material material, Colour (*colourTowards)(const Light&, v4f way)) {
    constexpr int sides = 36;
    constexpr f32 faintest = 0.04f;
    constexpr f32 heights[] = {0, 3, 7, 12, 18, 26, 36, 50, 70, 90};
    for (size_t band = 0; band + 1 < std::size(heights); band++)
        for (int side = 0; side < sides; side++) {
            const auto corner = [&](int across, size_t up) {
                const v4f way = direction(f32(side + across) / sides, heights[band + up]);
                const v4f place = way * farAway;
                return Corner{{place.x, place.y, place.z, 1}, {0.5f, 0.5f}, colourTowards(site.light, way)};
            };
            const std::array corners{corner(0, 0), corner(1, 0), corner(0, 1), corner(1, 1)};
            if (std::ranges::any_of(corners, [](const Corner& seen) { return seen.tint.a > faintest; }))
                site.scene.add(material, Lighting::None, corners);
        }
}

// The sun's glow vanishes with the shadows that it casts, when clouds cover it.
void air(Site& site) {
    const auto white = [] { return Picture(8, 8, grey(1)); };
    veil(site, addLook(site, white), airTowards);
    const Material glow = addLook(site, white);
    site.scene.looks.back().record.flags |= LandscapeDrawRecord::castShadow;
    veil(site, glow, glowTowards);
}

// Where the first row that shows anything begins, in a patch of a picture.
f32 topOf(const Picture& picture, Patch patch) {
    const int left = int(patch.left * f32(picture.width)), right = int(patch.right * f32(picture.width));
    for (int row = 0; row < picture.height; row++)
        for (int x = left; x < right; x++)
            if (picture.at(x, row).a > 0)
                return std::max(patch.top, f32(row - 1) / f32(picture.height));
    return patch.bottom;
}

// A ring with a skirt below it.
void land(Site& site) {
    constexpr int sidesOfPart = 8, sides = Panorama::parts * sidesOfPart;
    constexpr f32 skirt = -40;  // degrees
    const Panorama panorama(site.table("horizon"), site.light.air);
    const f32 heading = f32(site.circuit.line().at(0).heading);
    const std::vector<Picture> pictures = panorama.Paint();
    const auto patchOf = [&](int side) { return panorama.PatchAt(f32(side) / sides, f32(side + 1) / sides); };
    std::array<f32, sides> tops;
    for (int side = 0; side < sides; side++)
        tops[size_t(side)] = topOf(pictures[size_t(side / sidesOfPart)], patchOf(side));

    for (int side = 0; side < sides; side++) {
        if (side % sidesOfPart == 0)
            addLook(site, [picture = pictures[size_t(side / sidesOfPart)]] { return picture; });
        const Patch patch = patchOf(side);
        const auto corner = [&](int across, f32 degrees, f32 v) {
            const f32 angle = heading + 2 * pi * f32((side + across) % sides) / sides;
            return Corner{{farAway * std::sin(angle), farAway * std::tan(degrees * pi / 180),
                           farAway * std::cos(angle), 1},
                          {across ? patch.right : patch.left, v}};
        };
        const auto foot = [&](int across) { return corner(across, Panorama::bottom, patch.bottom); };
        // Neighbours share their corners, or the sky would shine through between them.
        const auto top = [&](int across) {
            const f32 v = std::min(tops[size_t(side + across + sides - 1) % sides],
                                   tops[size_t(side + across) % sides]);
            return corner(across, panorama.DegreesAt(v), v);
        };
        const Material material = Material(site.scene.looks.size() - 1);
        site.scene.add(material, Lighting::None, {foot(0), foot(1), top(0), top(1)});
        site.scene.add(material, Lighting::None,
                       {corner(0, skirt, patch.bottom), corner(1, skirt, patch.bottom), foot(0), foot(1)});
    }
}

}  // namespace

void horizon(Site& site) {
    air(site);
    land(site);
}

}  // namespace corvanta::samplegen::park::build
