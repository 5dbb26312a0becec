// The garages with what stands on them, the tower beyond them, and the paddock behind.

#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/kit.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 garageWidth = 7.5f, garageDepth = Circuit::garagesBack - Circuit::garagesFront,
              buildingDepth = 14;
constexpr f32 doorHeight = 3.9f, upperFloor = 5.5f;
constexpr Colour darkSteel = rgb(0x50545C);

// The frames of a team's things have their origin between its two garages, on the building's front.

// A counter in the team's colour, and a stack of tyres in their blankets.
void garageFurniture(const Builder& wall, Colour teamColour, f32 towardsDoor) {
    const Builder near = wall.inDetail(3).lit(Lighting::Open);
    near.tinted(teamColour).walls(Material::Paint, {-2, 0, -0.6f}, {2, 0.95f, -0.1f});
    near.tinted(grey(0.85f)).box(Material::Paint, {-2.05f, 0.95f, -0.65f}, {2.05f, 1.02f, -0.1f});
    near.moved({towardsDoor * 2.9f, 0, -0.5f})
        .tinted(grey(0.2f))
        .lathe(Material::Paint, 6, {{0.36f, 0}, {0.36f, 1}, {0.2f, 1.05f}});
}

// What a kind of pits is painted with.
struct GaragePaint {
    Material wall;
    Colour wallColour, inside, doors;
};

void garage(const Site& site, const Builder& door, size_t team, const GaragePaint& look) {
    const Colour teamColour = site.signs.teamColour(team);
    constexpr f32 half = garageWidth / 2, inner = half - 0.35f, back = garageDepth - 0.1f;
    const Builder inside = door.inDetail(1).lit(Lighting::None);
    const Colour lamplight = shade(look.inside, 0.85f);
    for (const f32 side : {-1.0f, 1.0f}) {
        door.tinted(look.wallColour)
            .wall(look.wall, {side < 0 ? -half : inner}, {side < 0 ? -inner : half}, doorHeight);
        const Builder wall = inside.moved({side * inner, 0, back / 2}, side * pi / 2);
        constexpr f32 band = 2.7f, length = back / 2;
        wall.inDetail(0).tinted(grey(0.45f)).wall(Material::Paint, {-length}, {length}, band);
        wall.inDetail(0)
            .tinted(shade(lamplight, 0.75f))
            .wall(Material::Paint, {-length, band}, {length, band}, doorHeight - band);
        for (const f32 x : {-length / 2, length / 2})
            wall.tinted(shade(lamplight, x * side > 0 ? 1.15f : 0.85f))
                .fitting(paint::Fitting::GarageWall, {x}, length, band);
        wall.inDetail(3).panel(Material::Teams, {0, 1.85f, -0.12f}, 6.4f, 0.6f, site.signs.teamName(team));
        garageFurniture(wall, teamColour, side);
    }
    inside.tinted(lamplight).fitting(paint::Fitting::GarageWall, {0, 0, back}, 2 * inner, doorHeight);
    inside.tinted(grey(0.3f))
        .quad(Material::Paint, {v4f{-inner, doorHeight, back},
                                {inner, doorHeight, back},
                                {-inner, doorHeight, 0},
                                {inner, doorHeight, 0}});

    // The door is rolled up but for its last slats, which run across.
    const v4f left{-inner, 3.2f, 0.2f}, right{inner, 3.2f, 0.2f}, up = upwards * (doorHeight - left.y);
    door.inDetail(1)
        .tinted(look.doors)
        .quad(Material::Sheeting, {right, right + up, left, left + up}, Patch{});
}

// The wall between the doors' lintel and the upper floor, with the team's name.
void lintel(const Site& site, const Builder& team, size_t number, Material wall) {
    constexpr f32 width = 8.4f, height = 0.75f;
    team.wall(wall, {-garageWidth, doorHeight}, {garageWidth, doorHeight}, upperFloor - doorHeight);
    team.tinted(grey(1)).panel(Material::Teams, {0, doorHeight + 0.55f, -0.75f}, width, height,
                               site.signs.teamName(number));
}

// The stand hangs on the back of the pit wall: the ground there is for cars.
void signalStand(const Site& site, const Builder& wall, size_t team) {
    const Colour colour = site.signs.teamColour(team);
    const Builder near = wall.inDetail(2);
    near.tinted(shade(colour, 0.85f)).slab(Material::Sheeting, {-2.4f, 2.55f, -0.4f}, {2.4f, 2.75f, 1.3f});
    near.moved({0, 0, 0.2f}, pi)
        .panel(Material::Fittings, {0, 1.15f, -0.05f}, 4.2f, 0.55f, paint::garageScreens);
    near.tinted(colour).slab(Material::Paint, {-2.2f, 1.05f, -0.3f}, {2.2f, 1.75f, 0.2f});
    near.panel(Material::Teams, {0, 1.15f, -0.4f}, 4.2f, 0.5f, site.signs.teamName(team));
    for (const f32 x : {-2.3f, 2.3f})
        near.tinted(darkSteel).beam(Material::Paint, {x, 1, -0.2f}, {x, 2.6f, -0.2f}, 0.12f);
}

void lorry(const Site& site, const Builder& rear, size_t team) {
    constexpr f32 half = 1.27f, trailer = 13.5f;
    const Builder body = rear.tinted(site.signs.teamColour(team));
    body.box(Material::Paint, {-half, 0.6f, 0}, {half, 4, trailer});
    body.inDetail(1).box(Material::Paint, {-half, 0.5f, trailer + 0.5f}, {half, 3.4f, trailer + 2.7f});
    body.moved({0, 0, trailer + 2.7f}, pi).fitting(paint::Fitting::CarWindows, {0, 1.9f, 0}, 2 * half, 1.2f);
    rear.inDetail(1)
        .tinted(grey(0.12f))
        .walls(Material::Paint, {-half + 0.1f, -0.1f, 1}, {half - 0.1f, 0.6f, trailer + 2.3f});
    for (const f32 side : {-1.0f, 1.0f})
        rear.moved({side * half, 0, trailer / 2}, -side * pi / 2)
            .panel(Material::Teams, {0, 2, -0.08f}, 13, 1.3f, site.signs.teamName(team));
}

void motorHome(const Builder& middle, Colour colour) {
    constexpr Builder::Roof awning{10, 8, 3, 4.6f};
    middle.wall(Material::Glazing, {-5, 0, -4}, {5, 0, -4}, 3, Patch{0, 0, 2, 1});
    middle.walls(Material::Paint, {-5, 0, -3.8f}, {5, 3, 4});
    middle.gables(Material::Paint, awning);
    middle.tinted(colour).slopes(Material::Paint, awning);
}

void paddock(Site& site, f64 from, f64 to) {
    constexpr f64 near = 35.5, far = 88, step = 15;
    const Builder paving = site.world().lit(Lighting::None).tinted(grey(0.72f));
    for (f64 station = from; station < to; station += step)
        paving.quad(Material::Concrete,
                    {site.at({station, near}, 0.08), site.at({station, far}, -0.1),
                     site.at({station + step, near}, 0.08), site.at({station + step, far}, -0.1)});
    site.claim(site.alongRoad({from, 0}), {f32(near)}, {f32(far) + 4, 0, f32(to - from + step)});
}

}  // namespace

void pits(Site& site, Kit& kit) {
    const Row& kind = site.chosen("pits");
    const GaragePaint look{site.scene.named(kind, "wall"), parseColour(kind["colour"]),
                           parseColour(kind["inside"]), parseColour(kind["doors"])};
    const std::vector<Thing>& garages = site.things.at("garage");
    Dice dice(160);
    for (size_t team = 0; team < garages.size() / 2; team++) {
        const f64 station = (garages[2 * team].spot.station + garages[2 * team + 1].spot.station) / 2;
        const Builder frame = site.facingRoad({station, Circuit::garagesFront});
        const Colour teamColour = site.signs.teamColour(team);
        for (const f32 side : {-1.0f, 1.0f}) {
            const Builder door = frame.moved({side * garageWidth / 2});
            garage(site, door, team, look);
            kit.Assemble(kind, "front", door, dice, int(team));
            lorry(site, frame.moved({side * 2.2f, 0, buildingDepth + 6}), team);
        }
        lintel(site, frame.tinted(look.wallColour), team, look.wall);
        kit.Assemble(kind, "storey", frame, dice, int(team));
        motorHome(frame.moved({0, 0, buildingDepth + 38}), teamColour);
        signalStand(site, site.facingRoad({station, Circuit::pitWallBack}), team);
    }
    const f64 first = garages.front().spot.station - garageWidth / 2,
              last = garages.back().spot.station + garageWidth / 2;
    for (const f32 side : {-1.0f, 1.0f})
        kit.Assemble(kind, "end",
                     site.facingRoad({side < 0 ? last : first, Circuit::garagesFront})
                         .moved({0, 0, buildingDepth / 2}, -side * pi / 2),
                     dice, 0);
    paddock(site, first - 35, last + 60);

    // The tower is where it can be seen from the whole grid.
    constexpr f64 towerDistance = 58, towerOffset = 35;
    if (const Table& start = site.table("start"); !start.empty()) {
        const std::string& tower = start.front()["tower"];
        kit.Check(start.front(), tower);
        kit.Build(tower, site.facingRoad({last + towerDistance, towerOffset}), dice);
    }
}

}  // namespace corvanta::samplegen::park::build
