// The land is parted into fields, with hedges between them, and some of it is wooded.

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"
#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/build/parcels.h"

namespace corvanta::samplegen::park::build {
namespace {

struct Crop {
    f32 share;  // of all fields
    Material material;
    Colour tint;
    bool isWood = false, hasBales = false;
};
constexpr Crop pasture{0.2f, Material::Meadow, {0.98f, 1.02f, 0.95f}};
constexpr Crop woodland{0.13f, Material::Meadow, {0.62f, 0.64f, 0.66f}, true};
constexpr Crop crops[] = {
    pasture,
    woodland,
    {0.1f, Material::Meadow, {0.88f, 1, 0.88f}},
    {0.1f, Material::Meadow, {1.38f, 1.22f, 1.25f}, false, true},  // mown for hay
    {0.17f, Material::Wheat, grey(1)},
    {0.07f, Material::Wheat, {0.78f, 0.92f, 0.8f}},   // barley, still green
    {0.04f, Material::Wheat, {1.02f, 1.08f, 0.72f}},  // rape in flower
    {0.11f, Material::RowCrop, grey(1)},
    {0.08f, Material::Ploughed, grey(1)},
};

struct Field : Parcel {
    Crop crop = pasture;
    bool isGrazed = false;
};

class Countryside {
public:
    explicit Countryside(Site& on) : site(on), land(on.land) {}

    void Build() {
        for (const Field& field : fields.all())
            if (dice.chance(0.06f))
                Settle(field);
        for (int column = 0; column < Land::columns; column++)
            for (int row = 0; row < Land::rows; row++)
                if (land.node(column, row).distance() < Land::reach)
                    Cultivate(column, row);
        for (const Side side : {Side::Left, Side::Right})
            PlantRoadside(side);
    }

private:
    Field Sow(Parcel parcel) {
        Field field{parcel};
        f32 lot = dice.between(0, 1);
        const Crop* const drawn =
            std::ranges::find_if(crops, [&](const Crop& crop) { return (lot -= crop.share) < 0; });
        bool isCleared = false, touchesRoad = false;
        for (int i = 0; i < field.columns * field.rows; i++) {
            const Land::Node& node = land.node(field.left + i % field.columns, field.low + i / field.columns);
            isCleared |= node.isCleared;
            touchesRoad |= node.distance() < 60;
        }
        if (drawn != std::end(crops) && !isCleared && !(drawn->isWood && touchesRoad))
            field.crop = *drawn;
        field.crop.tint = shade(field.crop.tint, dice.between(0.93f, 1.07f));
        field.isGrazed = !isCleared && (field.left + field.low) % 3 == 0;
        return field;
    }

    bool IsInGreatWood(Spot spot) const {
        return std::ranges::any_of(site.table("woods"), [&](const Row& wood) {
            return site.isWithin(wood, spot.station) &&
                   std::abs(spot.offset) < wood.number(spot.offset < 0 ? "left" : "right");
        });
    }

    const Crop& CropAt(int column, int row) const {
        return IsInGreatWood(land.node(column, row).nearest) ? woodland : fields.at(column, row).crop;
    }

    void Settle(const Field& field) {
        const v4f place = land.at(f32(field.left) + 1.2f, f32(field.low) + 1.2f);
        const Land::Node& node = land.nodeNear(place);
        if (!CropAt(field.left + 1, field.low + 1).isWood && !node.isCleared && node.distance() > 90 &&
            node.distance() < 650)
            farm(site, site.world().moved(place, dice.around(pi)), dice);
    }

    void Cultivate(int column, int row) {
        const Crop& crop = CropAt(column, row);
        LayCell(column, row, crop);
        if (crop.isWood)
            return PlantWood(column, row);
        if (&fields.at(column - 1, row) != &fields.at(column, row) && !CropAt(column - 1, row).isWood)
            PlantHedgerow(column, row, 0, 1);
        if (&fields.at(column, row - 1) != &fields.at(column, row) && !CropAt(column, row - 1).isWood)
            PlantHedgerow(column, row, 1, 0);

        const v4f place =
            land.at(f32(column) + dice.between(0.2f, 0.8f), f32(row) + dice.between(0.2f, 0.8f));
        const f32 distance = land.node(column, row).distance();
        if (!site.isFreeForTree(place) || crop.material != Material::Meadow)
            return;
        if (crop.hasBales && distance < 250)
            Bale(place);
        else if (!crop.hasBales && distance < 220 && fields.at(column, row).isGrazed)
            Flock(place);
        else if (dice.chance(distance < 120 ? 0.16f : 0.03f))
            tree(site, Broadleaf(), place, dice.between(0.75f, 1.2f), dice);
    }

    void LayCell(int column, int row, const Crop& crop) {
        const Point size = site.scene.look(crop.material).size;
        const bool runsAcross = fields.at(column, row).isWide();
        std::array<Corner, 4> corners;
        for (int i = 0; i < 4; i++) {
            const int x = column + i % 2, y = row + i / 2;
            const v4f place = land.node(x, y).place;
            const f32 soil = noise(f32(x) / Land::columns, f32(y) / Land::rows, 50, 2, 160) - 0.5f;
            corners[size_t(i)] = {place,
                                  {f32(runsAcross ? y : x) * Land::cellSide / size.x,
                                   f32(runsAcross ? x : y) * Land::cellSide / size.y},
                                  crop.tint * Colour{1 + 0.28f * soil, 1 + 0.16f * soil, 1} *
                                      mix(grey(1), haze(site, place), 0.5f),
                                  land.normal(x, y)};
        }
        site.scene.add(crop.material, Lighting::Open, corners);
    }

    Material Broadleaf() { return dice.chance(0.55f) ? Material::Oak : Material::Ash; }

    // Far from the road fewer and larger trees are enough.
    void PlantWood(int column, int row) {
        const f32 distance = land.node(column, row).distance();
        constexpr int inRow = 2;
        const bool conifers = noise(f32(column) / Land::columns, f32(row) / Land::rows, 30, 1, 161) > 0.68f;
        for (int i = 0; i < inRow * inRow; i++) {
            const v4f place = land.at(f32(column) + (f32(i % inRow) + dice.between(0.1f, 0.9f)) / f32(inRow),
                                      f32(row) + (f32(i / inRow) + dice.between(0.1f, 0.9f)) / f32(inRow));
            if (!site.isFree(place))
                continue;
            if (!site.isFreeForTree(place))
                bush(site, place, dice.between(1.5f, 2.5f), dice);
            else if (distance < 350 || i > 0)
                tree(site, dice.chance(conifers ? 0.8f : 0.1f) ? Material::Pine : Broadleaf(), place,
                     dice.between(0.85f, 1.4f), dice, false);
        }
    }

    // Along one edge of a cell. Near buildings the hedge comes in short pieces, so that it can end there.
    void PlantHedgerow(int column, int row, f32 across, f32 up) {
        const auto at = [&](f32 share) {
            return land.at(f32(column) + across * share, f32(row) + up * share);
        };
        const int pieces = land.node(column, row).distance() < 150 ? 2 : 1;
        const f32 height = dice.between(2.6f, 3.8f);
        for (int piece = 0; piece < pieces; piece++) {
            const v4f from = at(f32(piece) / f32(pieces)), to = at(f32(piece + 1) / f32(pieces));
            if (site.isFreeForTree(from) && site.isFreeForTree(to) && site.isFreeForTree((from + to) * 0.5f))
                hedge(site, from, to, height);
        }
        const f32 lushness = noise(f32(column) / Land::columns, f32(row) / Land::rows, 40, 1, 162);
        for (const f32 share : {0.25f, 0.75f})
            if (const v4f place = at(share + dice.around(0.2f));
                site.isFreeForTree(place) && dice.chance(0.6f * smoothStep(0.25f, 0.9f, lushness)))
                tree(site, Broadleaf(), place, dice.between(0.55f, 1.15f), dice);
    }

    void Bale(v4f place) {
        site.world()
            .moved(place, dice.around(pi))
            .inDetail(1)
            .tinted({1.1f, 1.08f, 1})
            .box(Material::Wheat, {-0.7f, -0.2f, -0.45f}, {0.7f, 0.8f, 0.45f});
    }

    void Flock(v4f place) {
        for (int left = dice.below(4); left > 0; left--) {
            const v4f foot = land.under(place + v4f{dice.around(4), 0, dice.around(4)});
            const Builder sheep = site.world().moved(foot, dice.around(pi)).inDetail(2).lit(Lighting::Open);
            sheep.tinted(rgb(0xE8E2D0)).box(Material::Paint, {-0.33f, 0.2f, -0.6f}, {0.33f, 0.85f, 0.6f});
            sheep.tinted(grey(0.2f)).beam(Material::Paint, {0, 0.7f, 0.55f}, {0, 0.25f, 0.9f}, 0.25f);
        }
    }

    // Behind the barriers: undergrowth where the wood stands, elsewhere a thicket now and then.
    void PlantRoadside(Side side) {
        const f64 lap = site.circuit.line().length();
        for (f64 station = 0; station < lap; station += dice.between(4, 8)) {
            const Spot spot{station, site.apronEnd(side, station) + outwards(side) * dice.between(0.5f, 4)};
            const v4f place = land.under(site.at(spot));
            const bool inWood = IsInGreatWood(spot);
            if (!site.isFreeForTree(place) ||
                (!inWood && noise(f32(station / lap), side == Side::Left ? 0 : 0.5f, 60, 1, 163) < 0.66f))
                continue;
            if (dice.chance(inWood ? 0.6f : 0.25f))
                tree(site, Broadleaf(), place, inWood ? dice.between(1.1f, 1.5f) : dice.between(0.55f, 1),
                     dice, !inWood);
            else
                bush(site, place, dice.between(2.5f, inWood ? 7.0f : 4.5f), dice);
        }
    }

    Site& site;
    const Land& land;
    Dice dice{164};
    const Parcels<Field> fields{dice, [this](Parcel parcel) { return Sow(parcel); }};
};

}  // namespace

void countryside(Site& site) {
    if (site.table("fields").empty())
        Countryside(site).Build();
    else
        landcover(site);
}

}  // namespace corvanta::samplegen::park::build
