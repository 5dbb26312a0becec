// What lies on the land of other places than Ashdene: fields by the table of their kinds, what grows on them,
// and the water.

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"
#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/build/parcels.h"
#include "sample/gen/scenery/kit.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 steepNormal = 0.8f;  // where the land's normal rises less, rock comes to light
constexpr f32 woodEdge = 48;     // metres from the road at which single trees give way to the mass of a wood
constexpr f32 stripReach = 110;  // metres within which strips are laid
constexpr f32 thinningFrom = 130;  // metres beyond which fewer and fewer things stand on a field
constexpr f32 deepWater = 24;      // metres from the shore at which the bed isn't seen any more

struct Cover {
    Cover(const Scene& scene, const Kit& kit, const Row& row)
        : name(row["field"]),
          share(row.has("share") ? f32(row.number("share")) : 0),
          ground(scene.named(row, "ground")),
          things(row.has("things") ? row.words("things") : std::vector<std::string>{}),
          every(row.has("every") ? f32(row.number("every")) : Land::cellSide),
          backdrop(row.has("backdrop") ? row["backdrop"] : ""),
          edge(row.has("edge") ? row["edge"] : "") {
        if (row.has("tint"))
            tint = parseColour(row["tint"]);
        for (std::string thing : things)
            kit.Check(row, thing);
        for (const std::string& strip : {backdrop, edge})
            if (!strip.empty() && !kit.IsStrip(strip))
                row.fail("no strip is called '" + strip + "'");
    }

    std::string name;
    f32 share;  // of the fields that chance hands out
    Material ground;
    std::vector<std::string> things;
    f32 every;  // metres between two of them
    std::string backdrop, edge;
    Colour tint = grey(1);
};

class Landcover {
public:
    explicit Landcover(Site& on) : site(on), land(on.land), kit(on) {}

    void Build() {
        for (const Row& row : site.table("rows"))
            LayRow(row);
        for (int column = 0; column < Land::columns; column++)
            for (int row = 0; row < Land::rows; row++)
                if (land.node(column, row).distance() < Land::reach)
                    Cultivate(column, row);
        for (const Water::Sea& sea : site.water.all())
            LaySurf(sea);
    }

private:
    struct Field : Parcel {
        const Cover* cover;
        f32 tone;
    };

    std::vector<Cover> ReadCovers() const {
        std::vector<Cover> read;
        for (const Row& row : site.table("fields"))
            read.emplace_back(site.scene, kit, row);
        return read;
    }

    Field Sow(Parcel parcel) {
        f32 all = 0;
        for (const Cover& cover : covers)
            all += cover.share;
        f32 lot = dice.between(0, all);
        const auto drawn =
            std::ranges::find_if(covers, [&](const Cover& cover) { return (lot -= cover.share) < 0; });
        return {parcel, drawn == covers.end() ? &covers.front() : &*drawn, dice.between(0.95f, 1.05f)};
    }

    // The table of zones comes before chance, and its first row that fits counts.
    const Cover& CoverAt(int column, int row) const {
        const Land::Node& node = land.node(column, row);
        for (const Row& zone : site.table("zones")) {
            if (node.nearest.offset * outwards(sideOf(zone)) < 0 ||
                !site.isWithin(zone, node.nearest.station))
                continue;
            const f64 distance = node.distance();
            if (distance < (zone.has("near") ? zone.number("near") : 0) ||
                distance > (zone.has("far") ? zone.number("far") : 1e9))
                continue;
            const auto named = std::ranges::find(covers, zone["field"], &Cover::name);
            if (named == covers.end())
                zone.fail("no field is called '" + zone["field"] + "'");
            return *named;
        }
        return *fields.at(column, row).cover;
    }

    void Cultivate(int column, int row) {
        const Cover& cover = CoverAt(column, row);
        f32 nearestShore = -1e9f, farthest = 1e9f;
        for (int i = 0; i < 4; i++) {
            const f32 out = land.node(column + i % 2, row + i / 2).shore.out;
            nearestShore = std::max(nearestShore, out);
            farthest = std::min(farthest, out);
        }
        if (farthest < deepWater)
            LayCell(column, row, cover);
        if (nearestShore > -Land::cellSide)
            LayWater(column, row);
        if (nearestShore > -6)
            return;

        const f32 distance = land.node(column, row).distance();
        if (!cover.edge.empty() && distance < 350) {
            if (&fields.at(column - 1, row) != &fields.at(column, row))
                LayStrip(cover.edge, land.node(column, row).place, land.node(column, row + 1).place);
            if (&fields.at(column, row - 1) != &fields.at(column, row))
                LayStrip(cover.edge, land.node(column, row).place, land.node(column + 1, row).place);
        }
        if (IsDeepWood(column, row))
            return PlantDeepWood(column, row, cover, distance);
        Plant(column, row, cover, distance);
    }

    bool GrowsInRows(const Cover& cover) const {
        return !cover.things.empty() && kit.IsStrip(cover.things.front());
    }

    // The direction of a field's rows, in cells. On a steep slope, things that grow in rows follow the
    // contours. Otherwise the rows go along the field's longer side.
    struct RowsWay {
        int x, y;

        bool IsDiagonal() const { return x != 0 && y != 0; }
    };
    RowsWay WayOfRows(int column, int row, const Cover& cover) const {
        constexpr f32 gentle = 6;              // metres in a cell
        constexpr f32 nearlyStraight = 0.41f;  // nearer to a side of the cell than to its diagonal
        const auto height = [&](int x, int y) { return land.node(column + x, row + y).place.y; };
        const f32 twist = height(1, 1) - height(0, 0), turn = height(1, 0) - height(0, 1);
        const f32 right = (twist + turn) / 2, up = (twist - turn) / 2;
        if (std::hypot(right, up) < gentle || !GrowsInRows(cover))
            return fields.at(column, row).isWide() ? RowsWay{1, 0} : RowsWay{0, 1};
        if (std::abs(right) < nearlyStraight * std::abs(up))
            return {1, 0};
        if (std::abs(up) < nearlyStraight * std::abs(right))
            return {0, 1};
        return {1, right * up > 0 ? -1 : 1};
    }

    void LayCell(int column, int row, const Cover& cover) {
        const Point size = site.scene.look(cover.ground).size;
        const Field& field = fields.at(column, row);
        const RowsWay way = WayOfRows(column, row, cover);
        const f32 scale = Land::cellSide / std::hypot(f32(way.x), f32(way.y));
        const bool isSteep =
            std::min(land.normal(column, row).y, land.normal(column + 1, row + 1).y) < steepNormal;
        const Material ground = isSteep ? Material::Cliff : cover.ground;
        std::array<Corner, 4> corners;
        for (int i = 0; i < 4; i++) {
            const int x = column + i % 2, y = row + i / 2;
            const v4f place = land.node(x, y).place;
            const f32 soil = noise(f32(x) / Land::columns, f32(y) / Land::rows, 50, 2, 180) - 0.5f;
            const f32 wet = smoothStep(-9, 2, land.node(x, y).shore.out);
            corners[size_t(i)] = {
                place,
                {f32(x * way.y - y * way.x) * scale / size.x, f32(x * way.x + y * way.y) * scale / size.y},
                shade(cover.tint, field.tone * (1 + 0.24f * soil) * (1 - 0.3f * wet)) *
                    mix(grey(1), haze(site, place), 0.5f),
                land.normal(x, y)};
        }
        if (isSteep)  // the rock's layers are level
            for (Corner& corner : corners) {
                const Point rock = site.scene.look(ground).size;
                corner.uv = {(corner.place.x + corner.place.z) / rock.x, -corner.place.y / rock.y};
            }
        site.scene.add(ground, Lighting::Open, corners);
    }

    // Light and green where it is shallow, and far out as pale as the sea at the horizon.
    void LayWater(int column, int row) {
        constexpr Colour shallow{1.22f, 1.4f, 1.2f}, bank{1.02f, 1.1f, 0.98f}, deep{0.82f, 0.86f, 0.92f};
        const Point size = site.scene.look(Material::Water).size;
        std::array<Corner, 4> corners;
        f32 level = -1e9f;
        for (int i = 0; i < 4; i++)
            if (const Water::Shore& shore = land.node(column + i % 2, row + i / 2).shore;
                shore.out > -3 * Land::cellSide)
                level = std::max(level, shore.level);
        for (int i = 0; i < 4; i++) {
            const Land::Node& node = land.node(column + i % 2, row + i / 2);
            const f32 far = smoothStep(200, Land::reach, node.distance());
            corners[size_t(i)] = {
                {node.place.x, level, node.place.z, 1},
                {node.place.x / size.x, node.place.z / size.y},
                mix(mix(node.shore.kind == Water::Shore::Bank ? bank : shallow, deep,
                        smoothStep(-5, node.shore.kind == Water::Shore::Quay ? -4.0f : 70.0f,
                                   node.shore.out)),
                    grey(1), far)};
        }
        site.scene.add(Material::Water, Lighting::None, corners);
    }

    void LayStrip(const std::string& strip, v4f from, v4f to, f32 scale = 1) {
        if (site.isFreeForTree(from) && site.isFreeForTree(to) && site.isFreeForTree((from + to) * 0.5f))
            kit.Lay(strip, from, to, scale);
    }

    bool IsDeepWood(int column, int row) const {
        if (CoverAt(column, row).backdrop.empty() || land.node(column, row).distance() < woodEdge)
            return false;
        for (int i = 0; i < 9; i++)
            if (!site.isFreeForTree(
                    land.at(f32(column) + f32(i % 3) * 0.499f, f32(row) + f32(i / 3) * 0.499f)))
                return false;
        return land.node(column, row).shore.out < -Land::cellSide;
    }

    // From the road only a wood's edge and its treetops are seen, and from the air its roof.
    void PlantDeepWood(int column, int row, const Cover& cover, f32 distance) {
        constexpr f32 outskirts = 220;  // metres from the road up to which single trees stand before the edge
        constexpr int around[][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}},
                      neighbours[][2] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
        for (size_t i = 0; i < 4; i++) {
            const auto [left, low] = neighbours[i];
            if (IsDeepWood(column + left, row + low))
                continue;
            const auto [fromColumn, fromRow] = around[i];
            const auto [toColumn, toRow] = around[(i + 1) % 4];
            LayWoodEdge(cover.backdrop, column + fromColumn, row + fromRow, column + toColumn, row + toRow);
            for (int tree = 0; tree < 2 && distance < outskirts; tree++) {
                const f32 along = (f32(tree) + dice.between(0, 0.7f)) / 2, out = dice.between(-0.02f, 0.2f);
                PlantOne(
                    cover,
                    land.at(f32(column) + std::lerp(f32(fromColumn), f32(toColumn), along) + out * f32(left),
                            f32(row) + std::lerp(f32(fromRow), f32(toRow), along) + out * f32(low)));
            }
        }
        const f32 shift = dice.between(0.3f, 0.7f), u = f32(column), v = f32(row);
        const bool isAcross = (column + row) % 2;
        const f32 scale = dice.between(0.95f, 1.25f), phase = dice.between(0, 1);
        if (dice.chance(0.7f))
            kit.LayEdge(
                cover.backdrop, {isAcross ? land.at(u, v + shift) : land.at(u + shift, v), phase, scale},
                {isAcross ? land.at(u + 1, v + shift) : land.at(u + shift, v + 1), phase + 0.5f, scale});
        const auto corner = [&](int i) { return land.node(column + around[i][0], row + around[i][1]).place; };
        kit.LayCanopy(cover.backdrop, {corner(0), corner(1), corner(3), corner(2)});
    }

    // Each node has its place in the picture and its height, so that one piece goes on where another ends. A
    // piece shows either half of the picture, and either way round.
    void LayWoodEdge(const std::string& backdrop, int column, int row, int toColumn, int toRow) {
        const bool isSecondHalf = dice.chance(0.5f);
        const auto end = [&](int x, int y) {
            const f32 grown = noise(f32(x) / Land::columns, f32(y) / Land::rows, 75, 1, 186);
            return Kit::EdgeEnd{land.node(x, y).place, (x + y) % 2 ? 0.5f : f32(isSecondHalf),
                                0.78f + 0.5f * grown};
        };
        kit.LayEdge(backdrop, end(column, row), end(toColumn, toRow));
    }

    void PlantOne(const Cover& cover, v4f place) {
        if (!cover.things.empty() && !GrowsInRows(cover))
            kit.Place(dice.oneOf(cover.things), site.standingAt(place), dice);
    }

    void Plant(int column, int row, const Cover& cover, f32 distance) {
        if (cover.things.empty())
            return;
        if (GrowsInRows(cover)) {
            if (distance < stripReach)
                PlantRows(column, row, cover);
            return;
        }
        const f32 perSide = Land::cellSide / cover.every, expected = perSide * perSide;
        const f32 left = std::lerp(1.0f, 0.15f, smoothStep(thinningFrom, 520, distance)),
                  wanted = expected * left;
        const int count = int(wanted) + dice.chance(wanted - std::floor(wanted));
        const int side = int(std::ceil(std::sqrt(f32(std::max(count, 1)))));
        for (int i = 0; i < count; i++) {
            const v4f place = land.at(f32(column) + (f32(i % side) + dice.between(0.1f, 0.9f)) / f32(side),
                                      f32(row) + (f32(i / side) + dice.between(0.1f, 0.9f)) / f32(side));
            const size_t first = site.scene.faces.size();
            const f32 turn = dice.around(0.1f) + (dice.chance(0.4f) ? pi / 2 : 0);
            kit.Place(dice.oneOf(cover.things), site.standingAt(place).moved({}, turn), dice);
            if (!cover.backdrop.empty())  // from afar the mass of the wood is enough
                for (size_t face = first; face < site.scene.faces.size(); face++)
                    if (u16& detail = site.scene.faces[face].detail; detail == 0)
                        detail = 1;
        }
    }

    // The number of rows is even, or diagonal ones wouldn't go on in the next cell.
    void PlantRows(int column, int row, const Cover& cover) {
        const RowsWay way = WayOfRows(column, row, cover);
        const f32 unit = 1 / std::hypot(f32(way.x), f32(way.y)), x = f32(way.x) * unit, y = f32(way.y) * unit;
        const f32 reach = way.IsDiagonal() ? std::sqrt(0.5f) : 0.5f;
        const int count = 2 * int(std::lround(reach * Land::cellSide / cover.every));
        for (int i = 0; i < count; i++) {
            const f32 aside = reach * ((2 * f32(i) + 1) / f32(count) - 1),
                      half = way.IsDiagonal() ? reach - std::abs(aside) : reach;
            const f32 u = f32(column) + 0.5f - y * aside, v = f32(row) + 0.5f + x * aside;
            LayStrip(cover.things[size_t(i) % cover.things.size()], land.at(u - x * half, v - y * half),
                     land.at(u + x * half, v + y * half));
        }
    }

    // Things side by side along the road, at a given distance behind the barrier.
    void LayRow(const Row& row) {
        const Side side = sideOf(row);
        const f64 every = row.number("every"), behind = row.number("behind");
        const f32 turn = row.has("turn") ? f32(row.number("turn")) * pi / 180 : 0,
                  loose = row.has("loose") ? f32(row.number("loose")) : 0;
        const std::vector<std::string> things = row.words("things");
        for (const std::string& thing : things)
            kit.Check(row, thing);
        const f64 from = row.number("from"), lap = site.circuit.line().length();
        f64 to = row.number("to");
        if (to < from)
            to += lap;
        const auto spotAt = [&](f64 station) {
            return Spot{station, site.barrier(side, station) + outwards(side) * behind};
        };
        for (f64 station = from; station < to;) {
            const Spot spot = spotAt(station);
            // The outside of a bend is longer than the road.
            const f64 stretch = std::max(0.2, 1 - spot.offset * site.circuit.line().curvature(station));
            const f64 next = station + every * (1 + dice.around(0.3f * std::min(loose, 1.0f))) / stretch;
            const std::string& thing = dice.oneOf(things);
            if (kit.IsStrip(thing)) {
                LayStrip(thing, site.surfaceUnder(site.at(spot)),
                         site.surfaceUnder(site.at(spotAt(std::min(next, to)))));
            } else {
                const Spot moved{spot.station, spot.offset + dice.around(loose)};
                kit.Place(thing, site.facingRoad(moved, turn), dice);
            }
            station = next;
        }
    }

    // Waves break along the shore.
    void LaySurf(const Water::Sea& sea) {
        constexpr f64 step = 14, width = 16, ashore = 5;
        const f64 lap = site.circuit.line().length(), to = sea.to < sea.from ? sea.to + lap : sea.to;
        if (sea.isQuay)
            return;
        const Material surf = Material::Surf;
        const auto corner = [&](f64 station, f64 out, f32 v) {
            const v4f place = site.at({station, sea.side * (site.water.shoreOf(sea, station) + out)});
            return Corner{{place.x, std::max(sea.level, site.land.under(place).y) + 0.12f, place.z, 1},
                          {f32(station / 60), v}};
        };
        for (f64 station = sea.from; station < to; station += step)
            site.scene.add(surf, Lighting::None,
                           {corner(station, -ashore, 0.98f), corner(station + step, -ashore, 0.98f),
                            corner(station, width, 0.02f), corner(station + step, width, 0.02f)});
    }

    Site& site;
    const Land& land;
    Kit kit;
    Dice dice{181};
    const std::vector<Cover> covers = ReadCovers();
    const Parcels<Field> fields{dice, [this](Parcel parcel) { return Sow(parcel); }};
};

}  // namespace

void landcover(Site& site) { Landcover(site).Build(); }

}  // namespace corvanta::samplegen::park::build
