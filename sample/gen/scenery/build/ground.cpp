// The road and what lies beside it, cut from the same cross-sections as the ground that the cars drive on.

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"
#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park::build {
namespace {

// Points of a cross-section. Those that are left out are within the road everywhere.
constexpr int drawnPoints[] = {0, 1, 2, 3, 6, 8, 9, 10, 11, 12, 13, 14};
static_assert(drawnPoints[std::size(drawnPoints) - 1] == CrossSection::pointCount - 1);

constexpr f64 workingLane = 22;  // offset beyond which the pits are paved with concrete

bool areAlike(const CrossSection& a, const CrossSection& b) {
    return std::ranges::equal(a.points, b.points,
                              [](const CrossSection::Point& p, const CrossSection::Point& q) {
                                  return p.offset == q.offset && p.surface == q.surface;
                              });
}

// 0 where the road's tarmac is newest, 1 where it is oldest and palest.
f32 pavingAge(const Site& site, f64 station) {
    return smoothStep(0.49f, 0.51f, noise(f32(station / site.circuit.line().length()), 0, 14, 1, 101));
}

// The stations of the ground's rows, the first one again at the end. Where nothing changes, some are left
// out.
std::vector<f64> stationsOfRows(const Site& site) {
    constexpr int longestSpan = 4;
    std::vector<f64> stations;
    for (int row = 0; row <= site.rowCount(); row++) {
        const f64 station = site.stationOf(row), before = site.stationOf(row - 1),
                  after = site.stationOf(row + 1);
        const bool isStraight =
            site.circuit.line().curvature(before) == 0 && site.circuit.line().curvature(after) == 0;
        if (row % longestSpan == 0 || row == site.rowCount() || !isStraight ||
            haveJoint(site, before, after) ||
            !areAlike(site.circuit.section(before), site.circuit.section(after)))
            stations.push_back(station);
    }
    return stations;
}

Material materialOf(const CrossSection::Point& strip) {
    switch (strip.surface) {
        case Tarmac:
            return strip.offset >= workingLane ? Material::Concrete : Material::Road;
        case Kerb:
            return Material::Kerb;
        case Gravel:
            return Material::Gravel;
        case Grass:
        case Earth:
            return Material::MownGrass;
        default:
            return Material::Concrete;
    }
}

// What keeps a texture from being seen to repeat: slow changes of tone, dust beside the line, worn verges.
Colour weathering(const Site& site, Material material, Spot spot) {
    const v4f place = site.at(spot);
    const f32 patchy = noise(place.x / 900, place.z / 900, 32, 2, 100) - 0.5f;
    if (material == Material::Road) {
        const f32 dust = smoothStep(2, 9, f32(std::abs(spot.offset - site.plan.ideal.offset(spot.station))));
        return shade({1 + 0.05f * dust, 1 + 0.03f * dust, 1},
                     0.9f + 0.2f * pavingAge(site, spot.station) + 0.14f * patchy + 0.1f * dust);
    }
    if (material == Material::MownGrass && !site.scene.look(material).isPaved) {
        const f32 beside = f32(std::abs(spot.offset) - site.circuit.roadWidth(spot.station) / 2);
        const f32 worn = smoothStep(1, 0, beside) * (0.7f + patchy);
        return {1 + 0.35f * patchy + 0.3f * worn, 1 + 0.16f * patchy + 0.04f * worn, 1 + 0.2f * worn};
    }
    return grey(1 + 0.15f * patchy);
}

// Textures repeat a whole number of times in a lap.
Corner cornerAt(const Site& site, Material material, Spot spot, f64 height) {
    const Point size = site.scene.look(material).size;
    const f64 lap = site.circuit.line().length(), v = spot.station / lap * std::round(lap / size.y);
    const f64 across = material == Material::Kerb
                           ? 0.02 + 0.96 * (std::abs(spot.offset) - site.circuit.roadWidth(spot.station) / 2)
                           : spot.offset;
    return {site.at(spot, height), {f32(across / size.x), f32(v)}, weathering(site, material, spot)};
}

void layStrip(Site& site, int left, int right, f64 from, f64 to) {
    const CrossSection near = site.circuit.section(from), far = site.circuit.section(to);
    if (near.points[left].offset == near.points[right].offset &&
        far.points[left].offset == far.points[right].offset)
        return;
    const Material material = materialOf(site.circuit.section((from + to) / 2).points[left]);
    const auto corner = [&](f64 station, const CrossSection::Point& point) {
        return cornerAt(site, material, {station, point.offset}, point.height);
    };
    site.scene.add(material, Lighting::None,
                   {corner(from, near.points[left]), corner(from, near.points[right]),
                    corner(to, far.points[left]), corner(to, far.points[right])});
}

// The apron is level at first, then goes down into the land.
void layApron(Site& site, Side side, const std::vector<f64>& stations) {
    constexpr f64 slopeWidth = 3.5, slopeDepth = 0.6;
    const auto corner = [&](f64 station, int edge) {
        const f64 offset = edge == 0
                               ? site.barrier(side, station)
                               : site.apronEnd(side, station) + (edge - 1) * outwards(side) * slopeWidth;
        v4f place = site.at({station, offset});
        if (edge == 2)
            place.y = std::min(place.y, site.land.under(place).y) - f32(slopeDepth);
        const Point size = site.scene.look(Material::Meadow).size;
        return Corner{place, {place.x / size.x, place.z / size.y}, grey(edge == 0 ? 0.85f : 0.95f)};
    };
    for (int edge = 0; edge < 2; edge++)
        for (size_t i = 0; i + 1 < stations.size(); i++)
            site.scene.add(Material::Meadow, Lighting::None,
                           {corner(stations[i], edge), corner(stations[i], edge + 1),
                            corner(stations[i + 1], edge), corner(stations[i + 1], edge + 1)});
}

}  // namespace

bool haveJoint(const Site& site, f64 from, f64 to) {
    return (pavingAge(site, from) > 0.5f) != (pavingAge(site, to) > 0.5f);
}

void ground(Site& site) {
    const std::vector<f64> stations = stationsOfRows(site);
    for (size_t strip = 0; strip + 1 < std::size(drawnPoints); strip++)
        for (size_t i = 0; i + 1 < stations.size(); i++)
            layStrip(site, drawnPoints[strip], drawnPoints[strip + 1], stations[i], stations[i + 1]);
    for (const Side side : {Side::Left, Side::Right})
        layApron(site, side, stations);
}

}  // namespace corvanta::samplegen::park::build
