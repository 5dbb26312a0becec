// What runs beside the road over a long distance, and what the road runs through.

#include <algorithm>
#include <cmath>

#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f64 stepOfWorks = 10;  // metres

// A point of a cross-section: metres to the side and up, and the look of what follows it.
struct ProfilePoint {
    f32 out, height;
    Material look;
};

// Builds the profile along one side of the road. It follows the land's height, but more smoothly.
void extrude(Site& site, const Row& row, f64 width, std::span<const ProfilePoint> profile) {
    const Side side = sideOf(row);
    const f64 lap = site.circuit.line().length(), from = row.number("from"),
              behind = row.number("behind") + width / 2;
    const f64 to = row.number("to") < from ? row.number("to") + lap : row.number("to");
    const auto middle = [&](f64 station) {
        return site.at({station, site.barrier(side, station) + outwards(side) * behind});
    };
    const auto base = [&](f64 station) {
        f32 height = 0;
        constexpr int samples = 5;
        for (int i = -samples; i <= samples; i++)
            height += site.land.under(middle(station + i * 12)).y;
        return height / (2 * samples + 1);
    };
    const auto corner = [&](f64 station, const ProfilePoint& point, Material look) {
        const v4f here = middle(station),
                  across = site.at({station,
                                    site.barrier(side, station) + outwards(side) * (behind + point.out)}) -
                           here;
        const Point size = site.scene.look(look).size;
        const v4f place{here.x + across.x, base(station) + point.height, here.z + across.z, 1};
        return Corner{place, {place.x / size.x, place.z / size.y}};
    };
    for (f64 station = from; station < to; station += stepOfWorks) {
        const f64 next = std::min(station + stepOfWorks, to);
        for (size_t i = 0; i + 1 < profile.size(); i++) {
            const Material look = profile[i].look;
            std::array<Corner, 4> corners{corner(station, profile[i], look),
                                          corner(station, profile[i + 1], look),
                                          corner(next, profile[i], look), corner(next, profile[i + 1], look)};
            v4f normal = cross(corners[2].place - corners[0].place, corners[1].place - corners[0].place);
            normal = normal * ((normal.y < 0 ? -1 : 1) / length(normal));
            for (Corner& each : corners)
                each.normal = normal;
            site.scene.add(look, look == Material::Water ? Lighting::None : Lighting::Open, corners);
        }
        site.claim(middle(station), f32(width) / 2 + 2);
    }
}

// Water between two low banks.
void canal(Site& site, const Row& row) {
    const f32 half = f32(row.number("width")) / 2;
    constexpr f32 bank = 5;
    const ProfilePoint profile[] = {
        {-half - bank, -1, Material::Meadow}, {-half - 1.5f, 1, Material::Meadow},
        {-half, 0.3f, Material::Water},       {half, 0.3f, Material::Meadow},
        {half + 1.5f, 1, Material::Meadow},   {half + bank, -1, Material::Meadow}};
    extrude(site, row, 2 * (half + bank), profile);
}

void dike(Site& site, const Row& row) {
    const f32 height = f32(row.number("height")), half = 2.5f * height;
    const ProfilePoint profile[] = {{-half, -1, Material::Meadow},
                                    {-1.8f, height, Material::Meadow},
                                    {1.8f, height, Material::Meadow},
                                    {half, -1, Material::Meadow}};
    extrude(site, row, 2 * half, profile);
}

// Walls with lamps, a ceiling, and a front at either end. What lies on top can be of any look.
void tunnel(Site& site, const Row& row) {
    constexpr f32 clearance = 5.8f, thickness = 3, parapet = 1.6f;
    const f64 from = row.number("from"), to = row.number("to");
    const auto at = [&](f64 station, Side side, f64 behind, f32 height) {
        return site.at({station, site.barrier(side, station) + outwards(side) * behind}, height);
    };
    const Builder world = site.world(), dim = world.lit(Lighting::None).tinted(grey(0.8f));
    const int pieces = std::max(1, int(std::lround((to - from) / stepOfWorks)));
    for (int i = 0; i < pieces; i++) {
        const f64 near = std::lerp(from, to, f64(i) / pieces), far = std::lerp(from, to, f64(i + 1) / pieces);
        for (const Side side : {Side::Left, Side::Right}) {
            const f64 first = side == Side::Left ? near : far, second = side == Side::Left ? far : near;
            dim.wall(Material::LitPanels, at(first, side, -0.05, 0), at(second, side, -0.05, 0), clearance,
                     Patch{0, 0, 1, 1});
            world.wall(Material::Cliff, at(second, side, thickness, -4), at(first, side, thickness, -4),
                       clearance + parapet + 4);
            site.claim(at(near, side, 0, 0), 8);
        }
        const auto slab = [&](const Builder& by, Material look, f32 height, f64 behind) {
            by.quad(look, {at(near, Side::Left, behind, height), at(near, Side::Right, behind, height),
                           at(far, Side::Left, behind, height), at(far, Side::Right, behind, height)});
        };
        slab(dim.shaded(0.6f), Material::Concrete, clearance, 0);
        slab(world.lit(Lighting::Open), Material::Meadow, clearance + parapet - 0.3f, thickness);
    }
    for (const auto& [station, first, second] :
         {std::tuple{from, Side::Left, Side::Right}, {to, Side::Right, Side::Left}}) {
        const v4f left = at(station, first, thickness, 0), right = at(station, second, thickness, 0);
        const v4f innerLeft = at(station, first, 0, 0), innerRight = at(station, second, 0, 0);
        world.wall(Material::Cliff, left - upwards * 3, innerLeft - upwards * 3, clearance + 3);
        world.wall(Material::Cliff, innerRight - upwards * 3, right - upwards * 3, clearance + 3);
        world.wall(Material::Cliff, left + upwards * clearance, right + upwards * clearance, parapet);
    }
}

}  // namespace

void earthworks(Site& site) {
    for (const Row& row : site.table("canals"))
        canal(site, row);
    for (const Row& row : site.table("dikes"))
        dike(site, row);
    for (const Row& row : site.circuit.table("tunnels"))
        if (row["what"] == "tunnel")  // others are bridges, which a table of the scenery builds
            tunnel(site, row);
}

}  // namespace corvanta::samplegen::park::build
