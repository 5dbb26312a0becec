// Grandstands, bay by bay, and their crowds.

#include <algorithm>
#include <cmath>

#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/kit.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 bayWidth = 12, aisleWidth = 1;
constexpr f32 rowDepth = 0.85f, rowRise = 0.56f;
constexpr f32 firstRow = 2.2f;    // metres above the road
constexpr f32 standFooting = -2;  // below it
constexpr int rowsOfBlock = 5, figuresInRow = 5;
constexpr f32 rearWall = 3.2f;  // under a roof, above the last row

class Stand {
public:
    Stand(Site& on, Kit& from, const Row& row)
        : site(on),
          kit(from),
          kind(site.chosen("stand")),
          wall(site.scene.named(kind, "wall")),
          wallColour(parseColour(kind["colour"])),
          trimColour(parseColour(kind["trim"])),
          frame(site.facingRoad({row.number("station"), row.number("offset")})),
          bays(row.integer("bays")),
          rows(row.integer("rows")),
          hasRoof(row.has("roof")),
          top(Seat(0, rows)) {}

    void Build() const {
        const f32 half = f32(bays) * bayWidth / 2;
        for (int bay = 0; bay < bays; bay++) {
            const Builder here = frame.moved({f32(bay) * bayWidth - half});
            Terrace(here, bay);
            Crowd(here);
            if (hasRoof)
                Roof(here, bay);
            if (!hasRoof && bay > 0)
                flagPole(site, here.moved({0, top.y, top.z}), 5.5f, size_t(bay * 5 + rows));
        }
        EndWall(frame.moved({-half}), -1);
        EndWall(frame.moved({half}), 1);
        site.claim(frame, {-half - 8, 0, -12}, {half + 8, 0, top.z + 8});
        site.castShadow(frame.moved({0, 0, top.z / 2}), Site::Outline::Square, 2 * half * 0.9f, top.z, top.y);
    }

private:
    // The step before the first row lies just behind the front wall.
    static v4f Seat(f32 x, int row) {
        return {x, firstRow + f32(row) * rowRise, 0.05f + f32(row + 1) * rowDepth};
    }

    void Terrace(const Builder& bay, int number) const {
        const f32 parapet = hasRoof ? rearWall : 1.3f;
        bay.wall(Material::Concrete, {0, standFooting, 0}, {bayWidth, standFooting, 0}, 1.1f - standFooting);
        bay.wall(Material::Banners, {0, 1.1f, 0}, {bayWidth, 1.1f, 0}, 1.5f,
                 site.signs.banner(number / 2 + rows).repeated(2));
        bay.wall(Material::Concrete, {bayWidth, 1.1f, 0.3f}, {0, 1.1f, 0.3f}, 1.5f);
        bay.quad(Material::Seats,
                 {Seat(aisleWidth, -1), Seat(bayWidth, -1), Seat(aisleWidth, rows), Seat(bayWidth, rows)},
                 Patch{0, 0, 3, f32(rows + 1) / 8});
        bay.tinted(grey(0.8f))
            .quad(Material::Planks,
                  {Seat(0, -1), Seat(aisleWidth, -1), Seat(0, rows), Seat(aisleWidth, rows)});
        bay.tinted(trimColour).wall(wall, top, Seat(bayWidth, rows), parapet);

        const f32 back = top.z + 0.3f;
        bay.tinted(wallColour).wall(wall, {bayWidth, 3.5f, back}, {0, 3.5f, back}, top.y + parapet - 3.5f);
        bay.tinted(grey(0.75f))
            .wall(Material::Concrete, {bayWidth, standFooting, back}, {0, standFooting, back},
                  3.5f - standFooting);
        const Builder rear = bay.moved({bayWidth / 2, 0, back}, pi);
        rear.panel(Material::Banners, {0, top.y + parapet - 3, -0.2f}, 10, 2.5f,
                   site.signs.banner(number + 3));
        rear.inDetail(1)
            .tinted(grey(0.15f))
            .wall(Material::Paint, {-2, -0.5f, -0.1f}, {2, -0.5f, -0.1f}, 3.3f);  // the way in
        bay.tinted(trimColour)
            .beam(Material::Paint, {0, standFooting, back}, {0, top.y + parapet, back}, 0.5f);
    }

    void Crowd(const Builder& bay) const {
        const v4f figure{(bayWidth - aisleWidth) / figuresInRow};
        for (int row = 0; row < rows; row += rowsOfBlock)
            site.scene.crowds.push_back({.figuresInRow = figuresInRow,
                                         .rows = std::min(rowsOfBlock, rows - row),
                                         .corner = bay.toWorld(Seat(aisleWidth, row)),
                                         .figureStep = bay.toWorldDirection(figure),
                                         .rowStep = bay.toWorldDirection({0, rowRise, rowDepth}),
                                         .height = 1.25f});
    }

    // The roof's piece is drawn for this depth, and stretched to that of the stand.
    void Roof(const Builder& bay, int number) const {
        constexpr f32 depth = 12.5f;
        Dice dice{u32(number)};
        kit.Assemble(kind, "roof", bay.moved({bayWidth / 2, top.y, top.z}).stretched(1, top.z / depth), dice,
                     number);
    }

    // `end` is -1 at the left and 1 at the right.
    void EndWall(const Builder& at, f32 end) const {
        std::array<v4f, 4> corners{v4f{0, standFooting, 0},
                                   {0, standFooting, top.z + 0.3f},
                                   {0, firstRow + 0.5f, 0},
                                   {0, top.y + 1.2f, top.z + 0.3f}};
        if (end < 0)
            corners = {corners[1], corners[0], corners[3], corners[2]};
        at.tinted(wallColour).quad(wall, corners);
        at.tinted(trimColour).beam(Material::Paint, corners[2], corners[3], 0.45f);
        at.moved({0, 0, top.z * 0.66f}, -end * pi / 2)
            .panel(Material::CircuitName, {0, 2.4f, -0.15f}, top.z * 0.6f, top.z * 0.15f, Patch{});
    }

    Site& site;
    Kit& kit;
    const Row& kind;
    const Material wall;
    const Colour wallColour, trimColour;
    const Builder frame;
    const int bays, rows;
    const bool hasRoof;
    const v4f top;  // behind the last row
};

// A grass bank behind the barrier, with people standing in groups on it.
void spectatorBank(Site& site, const Row& row, Dice& dice) {
    constexpr f64 step = 9;
    constexpr Point profile[] = {
        {3.5f, -0.1f}, {10, 2.9f}, {12, 2.9f}, {20, -1.2f}};  // behind the barrier, and high
    constexpr v4f inTheGrass{0, 0.1f, 0};
    const Side side = sideOf(row);
    const f64 from = row.number("from"), to = from + step * std::round((row.number("to") - from) / step);
    const auto at = [&](f64 station, Point point) {
        const f32 height = station <= from || station >= to ? std::min(point.y, -0.5f) : point.y;
        return site.at({station, site.barrier(side, station) + outwards(side) * point.x}, height);
    };
    for (f64 station = from; station < to; station += step) {
        const auto [left, right] =
            side == Side::Left ? std::pair{station, station + step} : std::pair{station + step, station};
        for (size_t i = 0; i + 1 < std::size(profile); i++)
            site.world()
                .lit(Lighting::Open)
                .quad(Material::Meadow, {at(left, profile[i]), at(right, profile[i]),
                                         at(left, profile[i + 1]), at(right, profile[i + 1])});
        site.claim(at(station, profile[1]), 10);
        if (station == from || station + step >= to)
            continue;

        const v4f corner = at(left, profile[0]), figure = (at(right, profile[0]) - corner) * 0.25f;
        const v4f rowStep = (at(left, profile[1]) - corner) * 0.2f;
        const int figures = 2 + dice.below(3), rows = 2 + dice.below(4);
        site.scene.crowds.push_back(
            {figures, rows,
             corner + rowStep * f32(6 - rows) + figure * dice.between(0, f32(4 - figures)) - inTheGrass,
             figure, rowStep, 1.4f});
        if (dice.chance(0.35f))
            flagPole(site, site.world().moved(at(left, profile[2])), 5.5f, size_t(dice.below(100)));
    }
}

}  // namespace

// The cloth flies with the wind, whichever way its pole is turned.
void flagPole(const Site& site, const Builder& foot, f32 height, size_t country) {
    constexpr f32 clothHeight = 1.5f, windHeading = 0.5f;
    constexpr v4f folds[] = {{0, 0, 0}, {0.9f, -0.06f, 0.3f}, {1.7f, -0.2f, -0.1f}, {2.5f, -0.42f, 0.25f}};
    foot.inDetail(1).beam(Material::Paint, {}, upwards * height, 0.13f);

    const v4f along = foot.toWorldDirection({0, 0, 1});
    const Builder cloth =
        foot.moved(upwards * (height - clothHeight), windHeading - std::atan2(along.x, along.z))
            .lit(Lighting::None);
    const Patch flag = site.signs.flag(country);
    for (int i = 0; i < 3; i++)
        cloth.tinted(grey(i % 2 ? 0.78f : 0.98f))
            .wall(Material::Flags, folds[i], folds[i + 1], clothHeight,
                  Patch{std::lerp(flag.left, flag.right, f32(i) / 3), flag.top,
                        std::lerp(flag.left, flag.right, f32(i + 1) / 3), flag.bottom});
}

void stands(Site& site) {
    Kit kit(site);
    for (const Row& row : site.table("stands"))
        Stand(site, kit, row).Build();
    Dice dice(125);
    for (const Row& row : site.table("banks"))
        spectatorBank(site, row, dice);
}

}  // namespace corvanta::samplegen::park::build
