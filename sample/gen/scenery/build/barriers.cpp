// What ends the ground at both sides, and the boards and cones on it.

#include <algorithm>
#include <cmath>

#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 railHeight = 0.95f, wallHeight = 1.05f, fenceHeight = 3;
constexpr int panelsOfSponsor = 6;  // side by side

// A piece of barrier between two rows of the ground, as it is seen from the road.
struct Span {
    Span(Site& on, Side side, int row, f64 near, f64 far)
        : site(on),
          number(row),
          sign(outwards(side)),
          ends{Spot{site.stationOf(row), near}, Spot{site.stationOf(row + 1), far}} {
        if (side == Side::Right)
            std::swap(ends[0], ends[1]);
    }

    v4f Left(f32 behind = 0, f32 height = 0) const { return End(0, behind, height); }
    v4f Right(f32 behind = 0, f32 height = 0) const { return End(1, behind, height); }
    v4f End(size_t i, f32 behind, f32 height) const {
        return site.at({ends[i].station, ends[i].offset + sign * behind}, height);
    }
    f32 Repeats(f32 metresEach) const {
        return std::max(1.0f, std::round(length(Right() - Left()) / metresEach));
    }
    Patch Banner(int change = 0) const { return site.signs.banner(number / panelsOfSponsor + change); }

    Site& site;
    int number;
    f64 sign;
    std::array<Spot, 2> ends;  // left and right
};

// The top and the back of something thick.
void closeBehind(const Span& span, const Builder& builder, Material material, f32 height, f32 thickness) {
    builder.quad(material, {span.Left(0, height), span.Right(0, height), span.Left(thickness, height),
                            span.Right(thickness, height)});
    builder.wall(material, span.Right(thickness), span.Left(thickness), height);
}

// Its normals follow the road, so that the glint slides along it without steps.
void steelRail(const Span& span) {
    span.site.world().wall(Material::Rail, span.Left(), span.Right(), railHeight,
                           Patch{0, 0.01f, span.Repeats(4), 0.99f});
    for (size_t i = 0; Corner & corner : span.site.scene.faces.back().corners) {
        corner.normal = span.End(i % 2, -1, 0) - span.End(i % 2, 0, 0);
        i++;
    }
}

void tyreWall(const Span& span) {
    const Builder world = span.site.world();
    world.wall(Material::TyreWall, span.Left(), span.Right(), wallHeight,
               Patch{0, 0.01f, span.Repeats(4), 0.99f});
    closeBehind(span, world.inDetail(1).tinted(grey(0.2f)), Material::Paint, wallHeight, 1.2f);
}

void concreteWall(const Span& span, bool withBanner) {
    constexpr f32 bannerWidth = 7;  // metres: drawn out, since drivers see it at a slant
    const Builder world = span.site.world().inDetail(1);
    if (withBanner)
        span.site.world().wall(Material::Banners, span.Left(), span.Right(), wallHeight,
                               span.Banner().repeated(span.Repeats(bannerWidth)));
    else
        world.tinted(grey(1.25f)).wall(Material::Concrete, span.Left(), span.Right(), wallHeight);
    closeBehind(span, world.tinted(grey(1.25f)), Material::Concrete, wallHeight, 0.5f);
}

void fence(const Span& span, f32 behind, f32 height) {
    if (span.site.isWatched(span.Left()) || span.site.isWatched(span.Right()))
        return;
    span.site.world()
        .lit(Lighting::Foliage)
        .wall(Material::Fence, span.Left(behind, railHeight), span.Right(behind, railHeight), height,
              Patch{0, 0, span.Repeats(4), 0.98f});
}

// One banner spans two rows.
void hoarding(const Span& span) {
    constexpr f32 behind = 1.6f, foot = 1.15f, height = 2.1f;
    const Builder world = span.site.world();
    Patch half = span.Banner(1);
    half.left = (span.number % 2 == 0) == (span.sign < 0) ? 0 : 0.5f;
    half.right = half.left + 0.5f;
    world.wall(Material::Banners, span.Left(behind, foot), span.Right(behind, foot), height, half);
    world.tinted(grey(0.42f))
        .wall(Material::Sheeting, span.Right(behind + 0.25f), span.Left(behind + 0.25f), foot + height);
}

const Row* stretchAt(const Site& site, const std::string& table, Side side, f64 station) {
    for (const Row& stretch : site.table(table))
        if (sideOf(stretch) == side && site.isWithin(stretch, station))
            return &stretch;
    return nullptr;
}

// A wall of any look and height, and perhaps a fence on it.
void streetWall(const Span& span, const Row& row) {
    const Material look = span.site.scene.named(row, "look");
    const Builder world = span.site.world();
    const f32 height = row.has("height") ? f32(row.number("height")) : wallHeight;
    world.wall(look, span.Left(), span.Right(), height,
               Patch{0, 0.01f, span.Repeats(world.sizeOf(look).x), 0.99f});
    closeBehind(span, world.inDetail(1).shaded(0.8f), look, height, 0.5f);
    if (row.has("fence"))
        fence(span, 0.25f, f32(row.number("fence")));
}

bool isBeforeCrowd(const Site& site, Side side, f64 station) {
    constexpr f64 halfBay = 6, margin = 24;
    return stretchAt(site, "banks", side, station) ||
           std::ranges::any_of(site.table("stands"), [&](const Row& stand) {
               const f64 middle = stand.number("station");
               return stand.number("offset") * outwards(side) > 0 &&
                      site.circuit.distanceTo(middle, middle, station) <
                          stand.number("bays") * halfBay + margin;
           });
}

void outerBarrier(Site& site, Side side, int row) {
    const f64 station = site.stationOf(row), next = site.stationOf(row + 1);
    const Span span(site, side, row, site.barrier(side, station), site.barrier(side, next));
    const CrossSection section = site.circuit.section((station + next) / 2);
    const Surface runOff = section.points[side == Side::Left ? 0 : CrossSection::pointCount - 2].surface;
    const Row* const banners = stretchAt(site, "banners", side, site.stationOf(row / 2 * 2));
    const bool raised = banners && banners->has("raised");

    const Row* const wall = stretchAt(site, "walls", side, station);
    if (wall && !banners)
        return streetWall(span, *wall);
    if (runOff == Gravel)
        tyreWall(span);
    else if ((banners && !raised) || runOff == Tarmac)
        concreteWall(span, banners);
    else
        steelRail(span);
    if (raised)
        hoarding(span);
    else if (runOff == Gravel || isBeforeCrowd(site, side, station))
        fence(span, runOff == Gravel ? 1.2f : 0.3f, fenceHeight);
}

// The pit wall stands in the gap that the ground leaves between road and pit lane.
void pitWall(Site& site, int row) {
    const auto gapIn = [&](int inRow) -> std::optional<f64> {
        const CrossSection section =
            site.circuit.section((site.stationOf(inRow) + site.stationOf(inRow + 1)) / 2);
        for (const CrossSection::Point& point : std::span(section.points).first(CrossSection::pointCount - 1))
            if (point.surface == NoGround)
                return point.offset;
        return {};
    };
    const std::optional<f64> gap = gapIn(row);
    if (!gap)
        return;
    const Span span(site, Side::Right, row, *gap, *gap);
    concreteWall(span, true);
    if (row / panelsOfSponsor % 3 != 0)
        fence(span, 0.25f, 1.9f);

    const Builder cap = site.world().inDetail(1).tinted({1, 0.8f, 0.15f});
    if (!gapIn(row - 1))
        cap.wall(Material::Paint, span.Right(), span.Right(0.5f), wallHeight);
    if (!gapIn(row + 1))
        cap.wall(Material::Paint, span.Left(0.5f), span.Left(), wallHeight);
}

// Grass that the mower can't reach.
void tuftsAlong(Site& site, Side side) {
    Dice dice(120 + u32(side));
    for (f64 station = 0; station < site.circuit.line().length(); station += dice.between(3, 12)) {
        const CrossSection section = site.circuit.section(station);
        const Surface verge = section.points[side == Side::Left ? 0 : CrossSection::pointCount - 2].surface;
        if (verge != Grass && verge != Earth)
            continue;
        const Spot spot{station, site.barrier(side, station) - outwards(side) * 0.3};
        site.facingRoad(spot, dice.around(0.25f))
            .lit(Lighting::None)
            .tinted(grey(dice.between(0.7f, 1)))
            .panel(Material::Tufts, {0, -0.05f, 0}, dice.between(1.5f, 2.6f), dice.between(0.3f, 0.55f), {});
    }
}

// Small boards are drawn larger than the bodies that cars hit, or drivers couldn't read them in time.
Point boardSize(const Row& kind) {
    constexpr f32 enlarged = 1.9f, widest = 2.4f;
    const f32 scale = std::min(enlarged, widest / f32(kind.number("width")));
    return {f32(kind.number("width")) * scale, f32(kind.number("height")) * scale};
}

// An arrow points the same way from both sides.
void board(const Builder& foot, Point size, Patch front, Patch back) {
    constexpr f32 legs = 0.35f, halfDepth = 0.05f;
    foot.panel(Material::Boards, {0, legs, -halfDepth}, size.x, size.y, front);
    foot.moved({}, pi).panel(Material::Boards, {0, legs, -halfDepth}, size.x, size.y, back);
    for (const f32 x : {-size.x / 2, size.x / 2})
        foot.inDetail(2)
            .tinted(grey(0.6f))
            .beam(Material::Paint, {x, 0, 0}, {x, legs + size.y, 0}, 2.4f * halfDepth);
}

void cone(const Builder& foot, const Row& kind) {
    const f32 radius = f32(kind.number("width")) / 2, height = f32(kind.number("height"));
    const auto outline = [&](f32 share) {
        return Point{radius * std::lerp(1.0f, f32(kind.number("top")), share), height * share};
    };
    const Builder body = foot.inDetail(2).tinted(parseColour(kind["paper"]));
    body.lathe(Material::Paint, 5, {outline(0), outline(0.4f)});
    body.tinted(parseColour(kind["ink"])).lathe(Material::Paint, 5, {outline(0.4f), outline(0.65f)});
    body.lathe(Material::Paint, 5, {outline(0.65f), outline(1), {0, height}});
}

}  // namespace

void barriers(Site& site) {
    for (const Side side : {Side::Left, Side::Right}) {
        for (int row = 0; row < site.rowCount(); row++)
            outerBarrier(site, side, row);
        tuftsAlong(site, side);
    }
    for (int row = 0; row < site.rowCount(); row++)
        pitWall(site, row);
}

void furniture(Site& site) {
    for (size_t index = 0; index < site.signs.furniture.size(); index++) {
        const Row& kind = site.signs.furniture[index];
        for (const Thing& thing : site.things.at(kind["kind"] + "positions")) {
            const Builder foot = site.world().moved(site.at(thing.spot, thing.height), f32(thing.heading));
            if (kind.has("top")) {
                cone(foot, kind);
                continue;
            }
            // Arrows point into the bend, and no board reaches through the barrier.
            const Side side = thing.spot.offset < 0 ? Side::Left : Side::Right;
            const bool isArrow = kind["sign"].starts_with('>');
            const Patch front =
                isArrow && side == Side::Right ? Signs::board(index).mirrored() : Signs::board(index);
            const Point size = boardSize(kind);
            const f64 room =
                std::abs(site.barrier(side, thing.spot.station) - thing.spot.offset) - size.x / 2 - 0.1;
            board(foot.moved({f32(outwards(side) * std::min(room, 0.0))}), size, front,
                  isArrow ? front.mirrored() : front);
        }
    }
}

}  // namespace corvanta::samplegen::park::build
