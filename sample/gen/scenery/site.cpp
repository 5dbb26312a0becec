#include "sample/gen/scenery/site.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "sample/gen/circuit/events.h"
#include "sample/gen/circuit/ground_mesh.h"
#include "sample/gen/circuit/television.h"

namespace corvanta::samplegen::park {
namespace {

constexpr f32 plotSide = 3;  // metres; ground is claimed in such squares

// The circuit's own, or those that advertise everywhere.
Table sponsorsOf(const Tables& scenery) {
    const Table& own = tableOf(scenery, "sponsors");
    return own.empty() ? readTables("tables/sponsors.txt").at("sponsors") : own;
}

Tables sceneryOf(const std::string& circuitKey) {
    constexpr const char* known[] = {
        "light", "looks",   "plants", "pieces", "sponsors",  "horizon", "relief",  "hills", "clearings",
        "seas",  "lakes",   "canals", "dikes",  "fields",    "zones",   "rows",    "walls", "woods",
        "lanes", "streets", "stands", "banks",  "landmarks", "vistas",  "banners", "start"};
    const std::string file = circuitFolder(circuitKey) + "/scenery.txt";
    Tables tables = readTablesIfThere(file);
    for (const auto& [name, table] : tables)
        if (std::ranges::find(known, name) == std::end(known))
            throw std::runtime_error(file + ": scenery has no table [" + name + "]");
    return tables;
}

Tables readKit() {
    Tables kit = readTables("tables/kit.txt");
    for (auto& [name, rows] : readTables("tables/start.txt"))
        kit[name].insert(kit[name].end(), rows.begin(), rows.end());
    return kit;
}

Land::Relief reliefOf(const Table& table) {
    if (table.empty())
        return {};
    return {f32(table.front().number("rolling")), f32(table.front().number("rim"))};
}

}  // namespace

Site::Site(const std::string& circuitKey)
    : tables(sceneryOf(circuitKey)),
      kit(readKit()),
      plan(circuitFolder(circuitKey)),
      light(lightOf(table("light"), f32(circuit.line().at(0).heading))),
      water(circuit, table("seas"), table("lakes")),
      land(circuit, table("hills"), table("clearings"), water, reliefOf(table("relief"))),
      signs(sponsorsOf(tables), eventOn(circuitKey).row["circuit"], table("start")),
      scene{gatherLooks(signs, {&kit.at("looks"), &table("looks")})},
      rows(groundRowsOf(circuit)) {
    claimTrack();
    clearCamerasViews();
}

const Row& Site::chosen(const std::string& building) const {
    const Table &kinds = kit.at(building), &start = table("start");
    if (start.empty() || !start.front().has(building))
        return kinds.front();
    const auto kind =
        std::ranges::find(kinds, start.front()[building], [&](const Row& row) { return row[building]; });
    if (kind == kinds.end())
        start.front().fail("there is no such kind of " + building);
    return *kind;
}

f64 Site::barrier(Side side, f64 station) const {
    return circuit.section(station).points[side == Side::Left ? 0 : CrossSection::pointCount - 1].offset;
}

f64 Site::apronEnd(Side side, f64 station) const {
    return barrier(side, station) + outwards(side) * apronWidth;
}

bool Site::isWithin(const Row& stretch, f64 station) const {
    return circuit.distanceTo(stretch.number("from"), stretch.number("to"), station) == 0;
}

Builder Site::alongRoad(Spot spot) {
    return world().moved(at(spot), f32(circuit.line().at(spot.station).heading));
}

Builder Site::facingRoad(Spot spot, f32 turn) {
    return alongRoad(spot).moved({}, (spot.offset < 0 ? -pi / 2 : pi / 2) + turn);
}

Builder Site::standingAt(v4f place) {
    const Spot nearest = land.nodeNear(place).nearest;
    return world().moved(
        place, f32(circuit.line().at(nearest.station).heading) + (nearest.offset < 0 ? -pi / 2 : pi / 2));
}

Builder Site::onLand(const Builder& where) {
    const v4f origin = where.toWorld({});
    return where.moved(upwards * (land.under(origin).y - origin.y));
}

bool Site::isAfloat(v4f place) const { return land.under(place).y < land.nodeNear(place).shore.level; }

v4f Site::surfaceUnder(v4f place) const {
    const v4f ground = land.under(place);
    return {ground.x, isAfloat(place) ? land.nodeNear(place).shore.level : ground.y, ground.z, 1};
}

u32 Site::plotOf(v4f place) {
    return u32(u16(i32(std::floor(place.x / plotSide)))) << 16 | u16(i32(std::floor(place.z / plotSide)));
}

void Site::addDisc(Plots& plots, v4f middle, f32 radius) {
    for (f32 z = -radius; z <= radius; z += plotSide / 2)
        for (f32 x = -radius; x <= radius; x += plotSide / 2)
            if (x * x + z * z <= radius * radius * 1.2f)
                plots.insert(plotOf(middle + v4f{x, 0, z}));
}

void Site::claim(v4f place, f32 radius) { addDisc(claimed, place, radius); }

void Site::addLine(Plots& plots, v4f from, v4f to, f32 halfWidth) {
    const f32 distance = length(to - from);
    for (f32 gone = 0; gone < distance; gone += halfWidth)
        addDisc(plots, from + (to - from) * (gone / distance), halfWidth);
}

void Site::claim(const Builder& frame, v4f min, v4f max) {
    for (f32 z = min.z; z <= max.z; z += plotSide / 2)
        for (f32 x = min.x; x <= max.x; x += plotSide / 2)
            claimed.insert(plotOf(frame.toWorld({x, 0, z})));
}

void Site::claimTrack() {
    constexpr f32 margin = 2;
    for (f64 station = 0; station < circuit.line().length(); station += 1)
        claim(alongRoad({station, 0}), {f32(barrier(Side::Left, station)) - margin},
              {f32(barrier(Side::Right, station)) + margin});
    track = claimed;
}

// Keeps the view clear from each television camera to the stretch that it shows.
void Site::clearCamerasViews() {
    constexpr f32 halfWidth = 9;  // an oak's
    const std::vector<TelevisionCamera> cameras = televisionCameras(plan);
    for (size_t i = 0; i < cameras.size(); i++) {
        const f64 from = cameras[i].from;
        const f64 length = circuit.distanceAlong(from, cameras[(i + 1) % cameras.size()].from);
        for (f64 way = 0; way < length; way += 12) {
            const v4f eye = at(cameras[i].place), car = at({from + way, 0});
            keepInSight(eye, car, halfWidth);
            addLine(watched, eye, car, 1.5f);
        }
    }
}

// A patch that lies over the land between its corners. The track has shadows of its own, so the patch ends
// before it.
void Site::castShadow(const Builder& frame, Outline outline, f32 width, f32 depth, f32 height) {
    constexpr f32 lift = 0.2f;        // over land that bulges between the corners
    constexpr f32 lowestSun = 0.55f;  // or a tree's would be as long as a house
    const v4f longest = v4f{light.towardsSun.x, 0, light.towardsSun.z} *
                        (-height / 2 / std::max(light.towardsSun.y, lowestSun));  // to the shadow's middle
    const v4f across = frame.toWorldDirection({1}), along = frame.toWorldDirection({0, 0, 1});
    for (f32 share = 1; share >= 0; share -= 0.25f) {
        const v4f fall = longest * share, middle = frame.toWorld({}) + fall;
        const v4f halfAcross = across * (0.6f * (width + std::abs(dot(fall, across))));
        const v4f halfAlong = along * (0.6f * (depth + std::abs(dot(fall, along))));
        if (isOverTrack(middle, halfAcross, halfAlong))
            continue;
        const Patch patch = Patch::cell(int(outline), 2, 1, 0);
        std::array<Corner, 4> corners;
        for (size_t i = 0; i < corners.size(); i++) {
            const v4f place = middle + (i % 2 ? halfAcross : -halfAcross) + (i / 2 ? halfAlong : -halfAlong);
            corners[i] = {land.under(place) + upwards * lift,
                          {i % 2 ? patch.right : patch.left, i / 2 ? patch.top : patch.bottom}};
        }
        scene.add(Material::CastShadow, Lighting::None, corners);
        return;
    }
}

bool Site::isOverTrack(v4f middle, v4f halfAcross, v4f halfAlong) const {
    constexpr f32 step = 0.25f;
    for (f32 x = -1; x <= 1; x += step)
        for (f32 z = -1; z <= 1; z += step)
            if (track.contains(plotOf(middle + halfAcross * x + halfAlong * z)))
                return true;
    return false;
}

}  // namespace corvanta::samplegen::park
