// The single things of the scenery's table, and the smaller ones among them.

#include <cmath>

#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/kit.h"

namespace corvanta::samplegen::park::build {
namespace {

void screen(Site& site, const Builder& frame, Spot) {
    constexpr f32 width = 8, height = 5, foot = 4.5f, half = width / 2 + 0.35f;
    const Builder casing = frame.tinted(rgb(0x3C4658));
    casing.slab(Material::Sheeting, {-half, foot - 0.35f, 0}, {half, foot + height + 0.35f, 0.9f});
    frame.lit(Lighting::None)
        .tinted(grey(1.1f))
        .panel(Material::Screen, {0, foot, -0.15f}, width, height, {});
    frame.panel(Material::Banners, {0, foot + height + 0.35f, 0}, 2 * half, half / 2, site.signs.banner(5));
    casing.wall(Material::Paint, {half, foot + height, 0.3f}, {-half, foot + height, 0.3f}, half / 2 + 0.35f);
    frame.moved({}, pi).panel(Material::Banners, {0, foot + 1.4f, -1.05f}, width, width / Signs::bannerShape,
                              site.signs.banner(5));
    for (const f32 x : {-2.8f, 2.8f})
        frame.tinted(grey(0.5f)).beam(Material::Paint, {x, -1, 0.5f}, {x, foot, 0.5f}, 0.55f);
    site.claim(frame, {-9, 0, -20}, {9, 0, 6});
}

// A crane waits behind the barrier for cars that end in the gravel.
void crane(Site& site, const Builder& frame, Spot) {
    const Builder yellow = frame.inDetail(1).tinted(rgb(0xE8B420)), black = yellow.tinted(grey(0.14f));
    yellow.box(Material::Paint, {-4, 0.7f, -1.2f}, {4, 1.9f, 1.2f});
    yellow.box(Material::Paint, {-3.9f, 1.9f, -1.15f}, {-2.1f, 3.1f, 1.15f});
    yellow.fitting(paint::Fitting::CarWindows, {-3, 2, -1.15f}, 1.7f, 1.05f);
    yellow.box(Material::Paint, {1, 1.9f, -1}, {3.7f, 3, 1});
    for (const f32 x : {-2.7f, 1.4f, 2.9f})
        black.box(Material::Paint, {x - 0.55f, -0.5f, -1.3f}, {x + 0.55f, 1.1f, 1.3f});
    constexpr v4f pivot{2.8f, 2.8f, 0}, tip{-4.5f, 12.5f, -2};
    yellow.beam(Material::Paint, pivot, (pivot + tip) * 0.5f, 0.75f);
    yellow.tinted(grey(0.85f)).beam(Material::Paint, (pivot + tip) * 0.5f, tip, 0.5f);
    black.beam(Material::Paint, tip - upwards * 3, tip, 0.09f);
    site.claim(frame.toWorld({}), 10);
}

void greatOak(Site& site, const Builder& frame, Spot) {
    Dice dice(150);
    tree(site, Material::Oak, site.land.under(frame.toWorld({})), 1.65f, dice);
    site.claim(frame.toWorld({}), 24);
}

// The water is level; the hollow in the land gives it its shore.
void pond(Site& site, const Builder& frame, Spot) {
    constexpr f32 depth = 3.2f, reach = 55;
    const Builder surface = site.onLand(frame).moved(upwards * depth);
    surface.lit(Lighting::None).lathe(Material::Water, 12, {{reach, 0}, {0, 0}});

    Dice dice(151);
    for (f32 angle = 0; angle < 2 * pi; angle += 0.14f) {
        v4f shore;
        for (f32 out = 5; out < reach; out += 1) {
            shore = site.land.under(surface.toWorld({out * std::sin(angle), 0, out * std::cos(angle)}));
            if (shore.y > surface.toWorld({}).y)
                break;
        }
        const bool isFarSide = std::cos(angle) > -0.2f;
        if (isFarSide && dice.chance(0.3f))
            tree(site, Material::Ash, shore, dice.between(0.55f, 0.85f), dice);
        else if (dice.chance(0.7f))
            bush(site, shore, dice.between(1.2f, isFarSide ? 4.0f : 2.0f), dice);
    }
    site.claim(frame.toWorld({}), reach);
}

void avenue(Site& site, const Builder&, Spot first) {
    constexpr int poplars = 16;
    constexpr f64 spacing = 10.5;
    Dice dice(u32(first.station));
    for (int i = 0; i < poplars; i++) {
        const v4f foot = site.land.under(site.at({first.station + i * spacing, first.offset}));
        tree(site, Material::Poplar, foot, dice.between(0.88f, 1.08f), dice);
        site.claim(foot, 9);
    }
}

void parkedCar(const Builder& place, Dice& dice) {
    constexpr u32 paints[] = {0xC8CCD0, 0xB0B4BA, 0xF0F0EC, 0x24262C, 0x283C68,
                              0xA02428, 0x30503C, 0x686C74, 0x4878A8};
    const Builder body = place.inDetail(1).lit(Lighting::Open).tinted(rgb(dice.oneOf(paints)));
    body.box(Material::Paint, {-0.88f, 0, -2.1f}, {0.88f, 0.9f, 2.1f});
    const v4f sill[] = {
        {-0.85f, 0.9f, -1.1f}, {0.85f, 0.9f, -1.1f}, {0.85f, 0.9f, 1.9f}, {-0.85f, 0.9f, 1.9f}};
    const v4f roof[] = {
        {-0.7f, 1.42f, -0.4f}, {0.7f, 1.42f, -0.4f}, {0.7f, 1.42f, 1.4f}, {-0.7f, 1.42f, 1.4f}};
    for (int i = 0; i < 4; i++)
        body.tinted(rgb(0x2C3844))
            .quad(Material::Paint, {sill[i], sill[(i + 1) % 4], roof[i], roof[(i + 1) % 4]});
    body.quad(Material::Paint, {roof[0], roof[1], roof[3], roof[2]});
}

void carPark(Site& site, const Builder& frame, Spot spot) {
    Dice dice(u32(spot.station));
    for (const f32 z : {-22.0f, -8.0f, -3.0f, 11.0f, 16.0f})
        for (f32 x = -36; x < 36; x += 3)
            if (dice.chance(0.8f))
                parkedCar(site.onLand(frame.moved({x, 0, z + dice.around(0.4f)}, dice.around(0.07f))), dice);
    site.claim(frame, {-44, 0, -30}, {44, 0, 24});
}

// A row of traders' tents, in the teams' colours.
void stalls(Site& site, const Builder& frame, Spot) {
    constexpr int count = 20;
    constexpr f32 spacing = 9;
    for (int i = 0; i < count; i++) {
        const Builder stall = site.onLand(frame.moved({(f32(i) - count / 2) * spacing})).inDetail(1);
        stall.walls(Material::Paint, {-2.6f, -0.5f, -2.6f}, {2.6f, 2.4f, 2.6f});
        stall.tinted(site.signs.teamColour(size_t(i % 10)))
            .lathe(Material::Paint, 4, {{4.2f, 2.3f}, {0, 4.4f}});
        site.castShadow(stall, Site::Outline::Square, 5.2f, 5.2f, 3.5f);
        site.claim(stall.toWorld({}), 7);
    }
}

void campsite(Site& site, const Builder& frame, Spot spot) {
    constexpr u32 canvases[] = {0x3868A8, 0xD87830, 0x487848, 0xE8E4D4, 0xB03838, 0xD8BC48};
    Dice dice(u32(spot.station));
    for (f32 z = -18; z < 20; z += 9)
        for (f32 x = -36; x < 36; x += 8) {
            const Builder pitch =
                site.onLand(frame.moved({x + dice.around(2), 0, z + dice.around(2)}, dice.around(pi)))
                    .inDetail(1);
            const Builder::Roof tent{dice.between(3, 4.5f), dice.between(2.8f, 3.8f), 0,
                                     dice.between(1.7f, 2.4f), 0};
            const Builder canvas = pitch.tinted(rgb(dice.oneOf(canvases)));
            if (dice.chance(0.25f)) {
                parkedCar(pitch, dice);
            } else if (dice.chance(0.8f)) {
                canvas.slopes(Material::Paint, tent);
                canvas.gables(Material::Paint, tent);
            }
            if (dice.chance(0.12f))
                flagPole(site, pitch.moved({3}), 6.5f, size_t(dice.below(100)));
        }
    site.claim(frame, {-42, 0, -34}, {42, 0, 24});
}

// A landmark where the straight before a bend would run on, behind the barrier: the driver sees it all the
// way there.
void vista(Site& site, Kit& kit, const Row& row) {
    constexpr f64 farthest = 400, step = 4, seenFrom = 300;  // m
    const std::string& kind = row["kind"];
    kit.Check(row, kind);
    const std::vector<Bend>& bends = site.circuit.line().bends();
    const size_t number = size_t(row.integer("bend") - 1);
    if (number >= bends.size())
        row.fail("there is no such bend");
    const Bend& bend = bends[number];
    const Place entry = site.circuit.line().at(bend.entry);
    const f32 turn = row.has("turn") ? f32(row.number("turn")) * pi / 180 : 0;
    const f64 nearest = row.has("beyond") ? row.number("beyond") : 0;
    for (f64 way = nearest; way < nearest + farthest; way += step) {
        const v4f place{f32(entry.x + way * std::sin(entry.heading)), 0,
                        f32(entry.z + way * std::cos(entry.heading)), 1};
        const v4f foot = site.surfaceUnder(place);
        const Builder frame = site.world().moved({foot.x, foot.y, foot.z}, f32(entry.heading) + turn);
        if (!kit.Fits(kind, frame))
            continue;
        Dice dice(u32(bend.entry));
        kit.Build(kind, frame, dice);
        for (f64 back = 0; back < seenFrom; back += 60)
            site.keepInSight(site.at({bend.entry - back, 0}), foot, 8);
        return;
    }
    row.fail("there is no room for it beyond that bend");
}

}  // namespace

void landmarks(Site& site) {
    constexpr Spot podiumMiddle{290, 48};
    Kit kit(site);
    pits(site, kit);
    gantry(site, kit);
    podium(site, site.facingRoad(podiumMiddle), podiumMiddle);

    const std::map<std::string, void (*)(Site&, const Builder&, Spot)> kinds = {
        {"footbridge", footbridge}, {"bridge", stoneBridge}, {"screen", screen},
        {"chapel", chapel},         {"barn", barn},          {"windmill", windmill},
        {"beacon", beacon},         {"oak", greatOak},       {"pond", pond},
        {"avenue", avenue},         {"carpark", carPark},    {"campsite", campsite},
        {"crane", crane},           {"stalls", stalls}};
    for (const Row& row : site.table("landmarks")) {
        const Spot spot{row.number("station"), row.number("offset")};
        const Builder frame = site.facingRoad(spot, f32(row.number("turn")) * pi / 180);
        if (const auto kind = kinds.find(row["kind"]); kind != kinds.end()) {
            kind->second(site, frame, spot);
        } else {
            kit.Check(row, row["kind"]);
            Dice dice(u32(spot.station));
            const v4f origin = frame.toWorld({});
            const Side side = spot.offset < 0 ? Side::Left : Side::Right;
            const bool spansRoad = std::abs(spot.offset) < std::abs(site.barrier(side, spot.station));
            const f32 lift = spansRoad ? 0 : site.surfaceUnder(origin).y - origin.y;
            kit.Build(row["kind"], frame.moved(upwards * lift), dice);
        }
        constexpr f32 viewWidth = 14;
        if (row.has("seen from"))
            for (const f64 station : row.numbers("seen from"))
                site.keepInSight(site.at({station, 0}), site.at(spot), viewWidth);
    }
    for (const Row& row : site.table("vistas"))
        vista(site, kit, row);
}

}  // namespace corvanta::samplegen::park::build
