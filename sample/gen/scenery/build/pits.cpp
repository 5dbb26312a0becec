// The pit building with its tower, and the paddock behind it.

#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 garageWidth = 7.5f, garageDepth = Circuit::garagesBack - Circuit::garagesFront,
              buildingDepth = 14;
constexpr f32 doorHeight = 3.9f, upperFloor = 5.5f, eavesHeight = 8.9f;
constexpr Colour cladding = rgb(0xF0F2F4), slate = rgb(0x39485A), darkSteel = rgb(0x50545C);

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

void garage(const Site& site, const Builder& door, size_t team) {
    const Colour teamColour = site.signs.teamColour(team);
    constexpr f32 half = garageWidth / 2, inner = half - 0.35f, back = garageDepth - 0.1f;
    const Builder inside = door.inDetail(1).lit(Lighting::None);
    const Colour lamplight = grey(0.8f);
    for (const f32 side : {-1.0f, 1.0f}) {
        door.tinted(cladding).wall(Material::Paint, {side < 0 ? -half : inner}, {side < 0 ? -inner : half},
                                   doorHeight);
        const Builder wall = inside.moved({side * inner, 0, back / 2}, side * pi / 2);
        constexpr f32 band = 2.7f, length = back / 2;
        wall.inDetail(0).tinted(grey(0.45f)).wall(Material::Paint, {-length}, {length}, band);
        wall.inDetail(0)
            .tinted(teamColour * lamplight)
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
        .tinted(grey(0.75f))
        .quad(Material::Sheeting, {right, right + up, left, left + up}, Patch{});
}

void hospitality(const Site& site, const Builder& team, int number) {
    constexpr f32 half = garageWidth, glassFront = 1.6f;
    const Builder white = team.tinted(cladding);
    white.wall(Material::Paint, {-half, doorHeight, 0}, {half, doorHeight, 0}, upperFloor - doorHeight);
    team.panel(Material::Teams, {0, doorHeight + 0.05f, -0.15f}, 2 * half - 0.5f, 1.3f,
               site.signs.teamName(size_t(number)));
    white.slab(Material::Paint, {-half, upperFloor - 0.2f, -0.7f}, {half, upperFloor + 0.1f, glassFront});
    team.inDetail(1).wall(Material::Lattice, {-half, upperFloor + 0.1f, -0.6f},
                          {half, upperFloor + 0.1f, -0.6f}, 1, Patch{0, 0, 8, 1});
    team.lit(Lighting::Open)
        .wall(Material::Glazing, {-half, upperFloor, glassFront}, {half, upperFloor, glassFront},
              eavesHeight - upperFloor, Patch{0, 0, 2, 1});
    team.tinted(cladding).walls(Material::Paint, {-half - 0.2f, upperFloor, 0.2f},
                                {-half + 0.2f, eavesHeight, glassFront});
    white.slab(Material::Paint, {-half, eavesHeight, -1.2f},
               {half, eavesHeight + 0.55f, buildingDepth + 0.5f});

    white.wall(Material::Sheeting, {half, -1, buildingDepth}, {-half, -1, buildingDepth}, upperFloor + 1);
    team.wall(Material::Glazing, {half, upperFloor, buildingDepth}, {-half, upperFloor, buildingDepth},
              eavesHeight - upperFloor, Patch{0, 0, 2, 1});

    // On the roof terrace: a banner, and a tent behind it.
    const Builder roof = team.moved({0, eavesHeight + 0.55f, 0});
    roof.panel(Material::Banners, {0, 0, -0.5f}, 8, 2, site.signs.banner(number));
    roof.tinted(slate).wall(Material::Paint, {4, 0, -0.2f}, {-4, 0, -0.2f}, 2);
    roof.moved({0, 0, 7})
        .tinted(grey(1.05f))
        .lathe(Material::Paint, 4, {{6.6f, 0}, {6.6f, 2.3f}, {2, 3.7f}, {0, 5.6f}});
}

// It hangs on the back of the pit wall: the ground there is for cars.
void signalStand(const Builder& wall, Colour colour) {
    const Builder near = wall.inDetail(2);
    near.tinted(shade(colour, 0.85f)).slab(Material::Sheeting, {-2.4f, 2.55f, -0.4f}, {2.4f, 2.75f, 1.3f});
    near.moved({0, 0, 0.2f}, pi)
        .panel(Material::Fittings, {0, 1.15f, -0.05f}, 4.2f, 0.55f, paint::garageScreens);
    near.tinted(grey(0.2f)).slab(Material::Paint, {-2.2f, 1.05f, -0.3f}, {2.2f, 1.75f, 0.2f});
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

// `side` is -1 at the left end and 1 at the right one.
void endOfBuilding(const Site& site, const Builder& end, f32 side) {
    const Builder face = end.moved({0, 0, buildingDepth / 2}, -side * pi / 2);
    constexpr f32 half = buildingDepth / 2;
    face.tinted(cladding).wall(Material::Sheeting, {-half, -1}, {half, -1}, upperFloor + 1);
    face.tinted(slate).wall(Material::Sheeting, {-half, upperFloor}, {half, upperFloor},
                            eavesHeight - upperFloor);
    face.panel(Material::Banners, {0, upperFloor + 0.2f, -0.15f}, 12, 3, site.signs.circuitName());
}

void tower(const Site& site, const Builder& foot) {
    constexpr f32 storey = 3.4f, shaftTop = 17;
    foot.tinted(cladding).box(Material::Sheeting, {-4, -1, -4}, {4, shaftTop, 4});
    for (int side = 0; side < 4; side++) {
        const Builder face = foot.moved({}, f32(side) * pi / 2);
        face.wall(Material::Glazing, {-1.9f, 0, -4.2f}, {1.9f, 0, -4.2f}, 4 * storey, Patch{0, 0, 0.5f, 4});
        face.panel(Material::Banners, {0, 14.4f, -4.2f}, 7.8f, 2, site.signs.circuitName());
    }
    for (f32 floor = shaftTop; floor < shaftTop + 2 * storey; floor += storey + 0.7f) {
        foot.tinted(cladding).lathe(
            Material::Paint, 8, {{4, floor - 0.5f}, {7.2f, floor}, {7.2f, floor + 0.7f}, {6, floor + 0.7f}});
        foot.moved(upwards * (floor + 0.7f))
            .lit(Lighting::Open)
            .lathe(Material::Glazing, 8, {{6.2f, 0}, {6.9f, storey}});
    }
    constexpr f32 roof = shaftTop + 2 * (storey + 0.7f);
    foot.tinted(slate).lathe(Material::Paint, 8, {{6, roof}, {8, roof}, {8, roof + 0.6f}, {0, roof + 1.8f}});
    flagPole(site, foot.moved(upwards * (roof + 1.5f)), 6, 2);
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

void pits(Site& site, const Builder&, Spot) {
    const std::vector<Thing>& garages = site.things.at("garage");
    for (size_t team = 0; team < garages.size() / 2; team++) {
        const f64 station = (garages[2 * team].spot.station + garages[2 * team + 1].spot.station) / 2;
        const Builder frame = site.facingRoad({station, Circuit::garagesFront});
        const Colour colour = site.signs.teamColour(team);
        for (const f32 side : {-1.0f, 1.0f}) {
            garage(site, frame.moved({side * garageWidth / 2}), team);
            lorry(site, frame.moved({side * 2.2f, 0, buildingDepth + 6}), team);
        }
        hospitality(site, frame, int(team));
        motorHome(frame.moved({0, 0, buildingDepth + 38}), colour);
        signalStand(site.facingRoad({station, Circuit::pitWallBack}), colour);
    }
    const f64 first = garages.front().spot.station - garageWidth / 2,
              last = garages.back().spot.station + garageWidth / 2;
    endOfBuilding(site, site.facingRoad({first, Circuit::garagesFront}), 1);
    endOfBuilding(site, site.facingRoad({last, Circuit::garagesFront}), -1);
    tower(site, site.facingRoad({last + 5, Circuit::garagesFront + garageDepth + 5}));
    paddock(site, first - 35, last + 60);
}

// The ceremony brings its own steps; this is the floor under them, and the wall behind.
}  // namespace corvanta::samplegen::park::build
