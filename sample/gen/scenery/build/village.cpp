// Cottages, farms, and the old buildings that give the bends their names.

#include <cmath>

#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park::build {
namespace {

using paint::Fitting;

constexpr f32 footing = -2.5f;  // walls go on below the ground, which may slope
constexpr Colour clayTiles = rgb(0xB87458), oldTiles = rgb(0x9C7058), slates = rgb(0x747C8A),
                 thatch = rgb(0xB09C70);
constexpr Colour tarredWood = rgb(0x6B5138);

struct Fabric {
    Material walls;
    Colour wallTint, roofTint;
};

// Four walls under a roof, round the frame's origin.
void shell(Site& site, const Builder& frame, const Fabric& fabric, const Builder::Roof& roof) {
    const Builder walls = frame.tinted(fabric.wallTint);
    const v4f half{roof.width / 2, 0, roof.depth / 2};
    walls.walls(fabric.walls, upwards * footing - half, half + upwards * roof.eaves);
    walls.gables(fabric.walls, roof);
    frame.tinted(fabric.roofTint).slopes(Material::RoofTiles, roof);
    site.castShadow(frame, Site::Outline::Square, roof.width, roof.depth, roof.ridge);
    site.claim(frame, -half - v4f{3, 0, 3}, half + v4f{3, 0, 3});
}

// The frames of the four walls, each facing outwards: front, left, back, right.
std::array<Builder, 4> facesOf(const Builder& frame, f32 width, f32 depth) {
    return {frame.moved({0, 0, -depth / 2}), frame.moved({-width / 2}, pi / 2),
            frame.moved({0, 0, depth / 2}, pi), frame.moved({width / 2}, -pi / 2)};
}

void cottage(Site& site, const Builder& frame, f32 width, Dice& dice) {
    constexpr f32 storey = 2.7f;
    constexpr Fabric fabrics[] = {
        {Material::Stone, grey(1.1f), slates},      {Material::Stone, {1.2f, 1.12f, 0.95f}, oldTiles},
        {Material::Brick, grey(1), slates},         {Material::Brick, grey(1.1f), clayTiles},
        {Material::Paint, rgb(0xF8F4E8), thatch},   {Material::Paint, rgb(0xF8F6F0), clayTiles},
        {Material::Paint, rgb(0xF0DCB4), oldTiles}, {Material::Paint, rgb(0xF4F0E8), slates}};
    const Fabric& fabric = dice.oneOf(fabrics);
    const int storeys = dice.chance(0.8f) ? 2 : 1, bays = int(width / 2.9f);
    const f32 depth = dice.between(6.5f, 8), eaves = f32(storeys) * storey + 0.4f,
              ridge = eaves + depth * dice.between(0.42f, 0.55f);
    shell(site, frame, fabric, {width, depth, eaves, ridge});

    const Fitting window = dice.chance(0.4f) ? Fitting::ShutteredWindow : Fitting::Window;
    const f32 windowWidth = window == Fitting::Window ? 1.5f : 2;
    const std::array<Builder, 4> faces = facesOf(frame, width, depth);
    for (size_t side = 0; side < faces.size(); side++) {
        const int count = side % 2 ? 2 : bays;
        for (int i = 0; i < count * storeys; i++) {
            const f32 x = ((f32(i % count) + 0.5f) / f32(count) - 0.5f) * (side % 2 ? depth : width);
            if (side == 0 && i == bays / 2)
                faces[side].fitting(Fitting::Door, {x, 0.1f}, 1.4f, 2.3f);
            else
                faces[side].fitting(window, {x, 1.1f + f32(i / count) * storey}, windowWidth, 1.45f);
        }
    }
    for (const f32 end : {-1.0f, 1.0f}) {
        const f32 x = end * (width / 2 - 0.55f);
        if (end < 0 || dice.chance(0.5f))
            frame.box(Material::Brick, {x - 0.45f, ridge - 0.8f, -0.6f}, {x + 0.45f, ridge + 1.3f, 0.6f});
    }
}

void shed(Site& site, const Builder& frame, const Fabric& fabric, const Builder::Roof& roof) {
    shell(site, frame, fabric, roof);
    frame.inDetail(1)
        .tinted(shade(tarredWood, 0.6f))
        .wall(Material::Planks, {-2, 0, -roof.depth / 2 - 0.1f}, {2, 0, -roof.depth / 2 - 0.1f},
              roof.eaves - 0.6f);
}

// Cottages with a garden wall in front and something growing between them.
void street(Site& site, const Row& row, Dice& dice) {
    const f64 offset = row.number("offset");
    for (f64 station = row.number("from"); station < row.number("to");) {
        const f32 width = dice.between(9, 15), gap = dice.between(4, 10);
        const f64 stretch =
            1 - offset * site.circuit.line().curvature(station);  // metres here for one of the road
        const Spot spot{station, offset + std::copysign(dice.between(0, 4), offset)};
        const Builder plot = site.onLand(site.facingRoad(spot));
        const bool gableToRoad = width < 11 && dice.chance(0.6f);
        cottage(site, plot.moved({}, dice.around(0.08f) + (gableToRoad ? pi / 2 : 0)), width, dice);
        plot.inDetail(1).box(Material::Stone, {-(width + gap) / 2, -1, -7.2f},
                             {(width + gap) / 2 - 1.5f, 1.2f, -6.8f});
        bush(site, site.land.under(plot.toWorld({(width + gap) / 2, 0, -3})), dice.between(2.5f, 4.5f), dice);
        if (dice.chance(0.55f))
            tree(site, dice.chance(0.5f) ? Material::Oak : Material::Ash,
                 site.land.under(plot.toWorld({(width + gap) / 2, 0, 5})), dice.between(0.55f, 0.9f), dice);
        station += (std::max(width, 12.0f) + gap + 3) / stretch;
    }
}

// Gravel on the land, beside the road.
void lane(Site& site, const Row& row) {
    constexpr f64 step = 8;
    const f64 offset = row.number("offset"), halfWidth = row.number("width") / 2;
    const Builder gravel = site.world().lit(Lighting::Open).tinted({0.8f, 0.82f, 0.88f});
    const auto at = [&](f64 station, f64 side) {
        return site.land.under(site.at({station, offset + side * halfWidth})) + upwards * 0.15f;
    };
    for (f64 station = row.number("from"); station < row.number("to"); station += step) {
        gravel.quad(Material::Gravel,
                    {at(station, -1), at(station, 1), at(station + step, -1), at(station + step, 1)});
        site.claim(at(station, 0), f32(halfWidth) + 2);
    }
}

// Four sails on a hub, facing the frame's front.
void sails(const Builder& hub) {
    constexpr f32 span = 12, breadth = 2.7f;
    for (int i = 0; i < 4; i++) {
        const f32 angle = 0.55f + f32(i) * pi / 2;
        const v4f out{std::sin(angle), std::cos(angle)}, trailing = v4f{out.y, -out.x} * breadth,
                                                         behind{0, 0, 0.2f};
        hub.tinted(tarredWood).beam(Material::Paint, {}, out * span, 0.42f);
        hub.lit(Lighting::None)
            .tinted({1.1f, 1.06f, 0.96f})
            .quad(Material::Planks,
                  {out * 2.2f + behind, out * 2.2f + trailing + behind, out * span + behind,
                   out * span + trailing + behind},
                  Patch{0, 0, 0.4f, 0.8f});
    }
}

}  // namespace

void village(Site& site) {
    for (const Row& row : site.table("lanes"))
        lane(site, row);
    Dice dice(140);
    for (const Row& row : site.table("streets"))
        street(site, row, dice);
}

void farm(Site& site, const Builder& frame, Dice& dice) {
    cottage(site, site.onLand(frame), dice.between(11, 15), dice);
    shed(site, site.onLand(frame.moved({19, 0, -9}, pi / 2)),
         {Material::Planks, tarredWood, dice.chance(0.5f) ? oldTiles : slates},
         {dice.between(16, 24), 10, 4.5f, 9});
    for (const v4f place : {v4f{-14, 0, 4}, v4f{-4, 0, 15}, v4f{9, 0, 16}})
        tree(site, Material::Ash, site.land.under(frame.toWorld(place)), dice.between(0.7f, 1), dice);
}

void barn(Site& site, const Builder& frame, Spot) {
    const Builder yard = site.onLand(frame);
    shed(site, yard, {Material::Stone, {1.15f, 1.08f, 0.95f}, oldTiles}, {34, 12, 5.5f, 13});
    shed(site, yard.moved({0, 0, -6.5f}, pi / 2), {Material::Stone, {1.15f, 1.08f, 0.95f}, oldTiles},
         {7, 7, 5.5f, 9.5f});
    yard.inDetail(1).tinted(tarredWood).wall(Material::Planks, {-2.3f, 0, -10.1f}, {2.3f, 0, -10.1f}, 5);
    for (const f32 x : {-13.0f, -8.0f, 8.0f, 13.0f})
        yard.fitting(Fitting::Louvres, {x, 1.8f, -6}, 1.2f, 2.4f);
}

void chapel(Site& site, const Builder& frame, Spot) {
    constexpr Fabric fabric{Material::Stone, {1.2f, 1.17f, 1.08f}, slates};
    constexpr f32 naveLength = 22, naveWidth = 10, towerSide = 7, towerHeight = 19;
    const Builder yard = site.onLand(frame), nave = yard.moved({4});
    shell(site, nave, fabric, {naveLength, naveWidth, 7, 13});
    shell(site, nave.moved({14.5f}), fabric, {8, 7, 5.5f, 9.8f});
    const std::array<Builder, 4> naveFaces = facesOf(nave, naveLength, naveWidth);
    for (const Builder& face : {naveFaces[0], naveFaces[2]})
        for (f32 x = -8.4f; x < 9; x += 5.6f) {
            face.fitting(Fitting::LancetWindow, {x, 2}, 2.1f, 4.2f);
            face.inDetail(1)
                .tinted(fabric.wallTint)
                .box(Material::Stone, {x + 2.3f, footing, -0.9f}, {x + 3.1f, 5, 0});
        }

    const Builder tower = yard.moved({4 - (naveLength + towerSide) / 2}),
                  stone = tower.tinted(fabric.wallTint);
    constexpr f32 half = towerSide / 2;
    stone.box(Material::Stone, {-half, footing, -half}, {half, towerHeight, half});
    for (const f32 height : {7.0f, 13.0f, towerHeight})
        tower.tinted(grey(1.15f))
            .slab(Material::Concrete, {-half - 0.25f, height, -half - 0.25f},
                  {half + 0.25f, height + 0.4f, half + 0.25f});
    for (const Builder& face : facesOf(tower, towerSide, towerSide)) {
        face.fitting(Fitting::Louvres, {0, 14.2f}, 2.4f, 3.8f);
        face.fitting(Fitting::Clock, {0, 8.8f}, 3, 3);
        face.fitting(Fitting::LancetWindow, {0, 1.5f}, 2.2f, 4.2f);
        face.moved({half - 0.4f, towerHeight, 0.4f})
            .tinted(fabric.wallTint)
            .lathe(Material::Stone, 4, {{0.75f, 0}, {0.75f, 1.4f}, {0, 3.6f}});
    }
    tower.tinted(slates).lathe(Material::RoofTiles, 8, {{half - 0.3f, towerHeight}, {0, towerHeight + 17}});
    site.castShadow(tower, Site::Outline::Square, towerSide, towerSide, towerHeight + 6);
    site.claim(yard, {-22, 0, -40}, {26, 0, 8});

    Dice dice(141);
    for (int grave = 0; grave < 24; grave++) {
        const Builder plot =
            site.onLand(yard.moved({dice.between(-14, 20), 0, dice.between(-16, -8)}, dice.around(0.2f)));
        plot.inDetail(2).box(Material::Concrete, {-0.35f, -0.3f, -0.1f},
                             {0.35f, dice.between(0.8f, 1.3f), 0.1f});
    }
    for (const v4f place : {v4f{-22, 0, 8}, v4f{28, 0, 6}, v4f{8, 0, 16}})
        tree(site, Material::Pine, site.land.under(yard.toWorld(place)), dice.between(0.7f, 0.9f), dice);
}

void windmill(Site& site, const Builder& frame, Spot) {
    constexpr f32 height = 17;
    const Builder mill = site.onLand(frame);
    mill.tinted(grey(1.05f)).lathe(Material::Brick, 12, {{5.3f, footing}, {4.6f, 4.5f}});
    mill.tinted(rgb(0xFCF8F0)).lathe(Material::Paint, 12, {{4.6f, 4.5f}, {2.8f, height}});
    mill.tinted(tarredWood)
        .lathe(Material::Planks, 12, {{4.6f, 3.4f}, {6.4f, 4.5f}, {6.4f, 4.8f}, {4.5f, 4.8f}});
    mill.tinted(rgb(0x485058))
        .lathe(Material::Planks, 12,
               {{3.3f, height - 0.3f}, {3.1f, height + 1.5f}, {1.8f, height + 3.1f}, {0, height + 3.9f}});
    for (const f32 turn : {0.0f, pi / 2, -pi / 2, pi})
        for (const f32 y : {6.5f, 11.5f})
            mill.moved({}, turn).fitting(Fitting::Window, {0, y, -(4.6f - (y - 4.5f) * 0.144f)}, 1.1f, 1.5f);
    mill.tinted(tarredWood).beam(Material::Paint, {0, height + 1, 0}, {0, height + 1, -5.4f}, 0.8f);
    sails(mill.moved({0, height + 1, -5}));
    site.castShadow(mill, Site::Outline::Round, 9, 9, height + 4);
    site.claim(mill.toWorld({}), 20);

    Dice dice(142);
    cottage(site, site.onLand(frame.moved({19, 0, 4}, 0.3f)), 11, dice);
}

void beacon(Site& site, const Builder& frame, Spot) {
    constexpr f32 height = 17;
    constexpr int merlons = 8;
    const Builder tower = site.onLand(frame).tinted(grey(1.1f));
    tower.lathe(Material::Stone, 12,
                {{4.4f, footing}, {3.5f, height - 2}, {4.3f, height - 1}, {4.3f, height}, {0, height}});
    for (int i = 0; i < merlons; i++) {
        const Builder side = tower.moved({}, 2 * pi * f32(i) / merlons);
        side.box(Material::Stone, {-0.9f, height, -4.2f}, {0.9f, height + 1.2f, -3.6f});
        if (i % 2 == 0)
            side.fitting(Fitting::Louvres, {0, i % 4 ? 5.0f : 10.0f, i % 4 ? -4.0f : -3.75f}, 1.1f, 2.4f);
    }
    flagPole(site, tower.moved(upwards * height), 6, 2);
    site.castShadow(tower, Site::Outline::Round, 8, 8, height);
    site.claim(tower.toWorld({}), 16);
}

}  // namespace corvanta::samplegen::park::build
