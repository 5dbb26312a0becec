#include "sample/gen/scenery/kit.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/numbers.h"
#include "sample/gen/image/noise.h"
#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park {
namespace {

// The fittings of a wall, each a single picture.
constexpr std::pair<const char*, paint::Fitting> fittings[] = {
    {"window", paint::Fitting::Window},
    {"shuttered window", paint::Fitting::ShutteredWindow},
    {"door", paint::Fitting::Door},
    {"lancet window", paint::Fitting::LancetWindow},
    {"clock", paint::Fitting::Clock},
    {"louvres", paint::Fitting::Louvres},
    {"car windows", paint::Fitting::CarWindows}};

const paint::Fitting* fittingOf(const Row& row) {
    for (const auto& [name, fitting] : fittings)
        if (row["look"] == name)
            return &fitting;
    row.fail("no fitting is called '" + row["look"] + "'");
}

v4f vectorOf(const Row& row, const char* column) {
    v4f vector;
    if (!row.has(column))
        return vector;
    const std::vector<f64> numbers = row.numbers(column);
    f32* const parts[] = {&vector.x, &vector.y, &vector.z, &vector.w};
    for (size_t i = 0; i < std::min(numbers.size(), std::size(parts)); i++)
        *parts[i] = f32(numbers[i]);
    return vector;
}

// Small things needn't be drawn from afar.
u16 detailFor(v4f size, v4f to) {
    const f32 largest = std::max({size.x, size.y, size.z, length(v4f{to.x, to.y, to.z})});
    return largest < 2.5f ? 2 : largest < 7 ? 1 : 0;
}

// What the circuit's own signs are on.
bool isSign(const std::string& kind) { return kind == "flag" || kind == "banner" || kind == "name"; }

void sign(const Builder& place, Material look, Patch patch, v4f size) {
    const f32 repeats = std::max(1.0f, std::round(size.x / size.y / Signs::bannerShape));
    place.panel(look, {}, size.x, size.y, patch.repeated(repeats));
}

f32 rise(v4f size, v4f to) { return std::max(size.y, to.y); }

}  // namespace

Kit::Kit(Site& on) : site(on) {
    for (const Table* table : {&site.kit.at("plants"), &site.table("plants")})
        for (const Row& row : *table) {
            constexpr const char* forms[] = {"round", "tall", "pointed", "bush", "hedge", "card", "wall"};
            if (std::ranges::find(forms, row["form"]) == std::end(forms))
                row.fail("no plant has the form '" + row["form"] + "'");
            plants[row["plant"]] = {row["form"], site.scene.named(row, "look"), coloursOf(row, "tints"),
                                    row.has("height") ? f32(row.number("height")) : 0,
                                    row.has("canopy") ? site.scene.named(row, "canopy") : Material::Meadow};
        }
    AddPieces(site.kit.at("pieces"));
    AddPieces(site.table("pieces"));
    for (auto& [name, piece] : pieces)
        Measure(piece);
    for (const auto& [name, piece] : pieces)
        for (const Shape& shape : piece.shapes)
            if (!shape.fitting && !shape.build && !Knows(shape.kind) && !isSign(shape.kind))
                shape.row.fail("no shape, plant or piece is called '" + shape.kind + "'");
}

void Kit::Check(const Row& row, const std::string& name) const {
    if (!Knows(name))
        row.fail("no plant, strip or piece is called '" + name + "'");
}

// A row without a name goes on with the piece above it.
void Kit::AddPieces(const Table& table) {
    Piece* piece = nullptr;
    for (const Row& row : table) {
        if (row.has("piece"))
            *(piece = &pieces[row["piece"]]) = {};
        if (!piece)
            row.fail("a piece begins with its name");
        Shape& shape = piece->shapes.emplace_back(row);
        shape.kind = row["shape"];
        shape.build = build::shapeNamed(shape.kind);
        shape.colours = coloursOf(row, "colours");
        shape.at = vectorOf(row, "at");
        shape.size = vectorOf(row, "size");
        shape.to = vectorOf(row, "to");
        shape.step = vectorOf(row, "step");
        if (row.has("turn"))
            shape.turn = f32(row.number("turn")) * pi / 180;
        if (row.has("times"))
            shape.times = row.integer("times");
        shape.fitting = shape.kind == "fitting" ? fittingOf(row) : nullptr;
        if (row.has("look") && !shape.fitting)
            shape.look = site.scene.named(row, "look");
    }
}

// Finds the ground that a piece covers, except with what is high up.
void Kit::Measure(Piece& piece) {
    constexpr f32 overhead = 7;
    if (std::exchange(piece.isMeasured, true))
        return;
    for (const Shape& shape : piece.shapes) {
        v4f high = shape.size * 0.5f, low = -high;
        high.y = rise(shape.size, shape.to);
        if (const auto inner = pieces.find(shape.kind); !shape.build && inner != pieces.end()) {
            if (inner->second.isMeasured && inner->second.max.x < inner->second.min.x)
                shape.row.fail("a piece can't be a part of itself");
            Measure(inner->second);
            low = inner->second.min;
            high = inner->second.max;
        } else if (plants.contains(shape.kind)) {
            low = v4f{-1, 0, -1};
            high = v4f{1, 5, 1};
        }
        const Builder place = site.world().moved(shape.at, shape.turn);
        for (const int time : {0, shape.times - 1})
            for (int corner = 0; corner < 4; corner++) {
                const v4f at = site.world()
                                   .moved(shape.step * f32(time), shape.step.w * f32(time) * pi / 180)
                                   .toWorld(place.toWorld(
                                       {corner % 2 ? high.x : low.x, 0, corner / 2 ? high.z : low.z}));
                piece.max.y = std::max(piece.max.y, shape.at.y + high.y);
                if (shape.at.y > overhead)
                    continue;
                piece.min = {std::min(piece.min.x, at.x), 0, std::min(piece.min.z, at.z)};
                piece.max = {std::max(piece.max.x, at.x), piece.max.y, std::max(piece.max.z, at.z)};
            }
    }
}

bool Kit::IsStrip(const std::string& name) const {
    const auto plant = plants.find(name);
    return plant != plants.end() && plant->second.height > 0;
}

void Kit::Place(const std::string& name, const Builder& where, Dice& dice, f32 scale) {
    const v4f origin = where.toWorld({}), foot = site.surfaceUnder(origin);
    if (const auto plant = plants.find(name); plant != plants.end()) {
        if (site.isFreeForTree(foot))
            Grow(plant->second, foot, scale, dice);
    } else if (const Builder frame = where.moved(upwards * (foot.y - origin.y));
               Fits(name, frame) && !HidesCars(name, frame)) {
        Build(name, frame, dice);
    }
}

bool Kit::Fits(const std::string& name, const Builder& frame) const {
    constexpr f32 steepest = 2.8f;  // metres by which the land may fall away under it
    const Piece& piece = pieces.at(name);
    const v4f middle = (piece.min + piece.max) * 0.5f;
    for (const f32 x : {piece.min.x, middle.x, piece.max.x})
        for (const f32 z : {piece.min.z, middle.z, piece.max.z})
            if (const v4f place = frame.toWorld({x, 0, z});
                !site.isFree(place) || site.surfaceUnder(place).y < frame.toWorld({}).y - steepest)
                return false;
    return true;
}

bool Kit::HidesCars(const std::string& name, const Builder& frame) const {
    constexpr f32 harmless = 2.5f, step = 2.5f;  // metres
    const Piece& piece = pieces.at(name);
    for (f32 x = piece.min.x; piece.max.y > harmless && x <= piece.max.x; x += step)
        for (f32 z = piece.min.z; z <= piece.max.z; z += step)
            if (site.isWatched(frame.toWorld({x, 0, z})))
                return true;
    return false;
}

void Kit::Build(const std::string& name, const Builder& frame, Dice& dice) {
    constexpr f32 margin = 1.5f, longestShadow = 100;  // a longer one is flat, and would hang between hills
    const Piece& piece = pieces.at(name);
    AddAll(piece, frame, dice, dice.below(840));
    site.claim(frame, piece.min - v4f{margin, 0, margin}, piece.max + v4f{margin, 0, margin});
    const v4f size = piece.max - piece.min;
    if (!site.isAfloat(frame.toWorld({})) && size.y > 2 && std::max(size.x, size.z) < longestShadow)
        site.castShadow(frame.moved({(piece.min.x + piece.max.x) / 2, 0, (piece.min.z + piece.max.z) / 2}),
                        Site::Outline::Square, size.x, size.z, std::min(size.y, 40.0f));
}

void Kit::Assemble(const Row& row, const char* column, const Builder& frame, Dice& dice, int variant) {
    const auto piece = pieces.find(row[column]);
    if (piece == pieces.end())
        row.fail("no piece is called '" + row[column] + "'");
    AddAll(piece->second, frame, dice, variant);
}

void Kit::AddAll(const Piece& piece, const Builder& frame, Dice& dice, int variant) {
    for (const Shape& shape : piece.shapes)
        Add(shape, frame, dice, variant);
}

void Kit::Add(const Shape& shape, const Builder& frame, Dice& dice, int variant) {
    constexpr f32 footing = 3;  // walls go on below the ground, which may slope
    const Builder coloured =
        shape.colours.empty() ? frame : frame.tinted(shape.colours[size_t(variant) % shape.colours.size()]);
    const Builder detailed = coloured.inDetail(detailFor(shape.size, shape.to));
    for (int time = 0; time < shape.times; time++) {
        const Builder here = detailed.moved(shape.step * f32(time), shape.step.w * f32(time) * pi / 180)
                                 .moved(shape.at, shape.turn);
        if (shape.fitting)
            here.inDetail(1).fitting(*shape.fitting, {}, shape.size.x, shape.size.y);
        else if (shape.build)
            shape.build(here, shape.look, shape.size, {shape.to, shape.at.y == 0 ? footing : 0, dice});
        else if (shape.kind == "flag")
            build::flagPole(site, here, shape.size.y, size_t(dice.below(100)));
        else if (shape.kind == "banner")
            sign(here, Material::Banners, site.signs.banner(variant + time), shape.size);
        else if (shape.kind == "name")
            sign(here, Material::CircuitName, {}, shape.size);
        else if (const auto plant = plants.find(shape.kind); plant != plants.end())
            Grow(plant->second, here.toWorld({}), shape.size.x > 0 ? shape.size.x : 1, dice);
        else
            for (const Shape& inner : pieces.at(shape.kind).shapes)
                Add(inner, here.tinted(grey(1)), dice, variant);
    }
}

void Kit::Grow(const Plant& plant, v4f foot, f32 scale, Dice& dice) {
    const Colour tint = plant.tints.empty() ? grey(1) : dice.oneOf(plant.tints);
    build::grow(site, plant.look, plant.form, shade(tint, dice.between(0.88f, 1.1f)), foot,
                scale * dice.between(0.82f, 1.15f), dice);
}

void Kit::Lay(const std::string& name, v4f from, v4f to, f32 scale) {
    const Plant& strip = plants.at(name);
    build::strip(site, strip.look, strip.form, strip.tints.empty() ? grey(1) : strip.tints[0], from, to,
                 strip.height * scale);
}

void Kit::LayEdge(const std::string& strip, const EdgeEnd& from, const EdgeEnd& to) {
    constexpr f32 roots = 0.5f;
    const Plant& wood = plants.at(strip);
    const v4f normal = platform::safeNormalise(cross(to.place - from.place, upwards));
    const auto corner = [&](const EdgeEnd& end, bool isTop) {
        const f32 up = isTop ? wood.height * end.scale : -roots;
        return Corner{
            end.place + upwards * up, {end.u, isTop ? 0.01f : 0.99f}, build::haze(site, end.place), normal};
    };
    site.scene.add(wood.look, Lighting::Foliage,
                   {corner(from, false), corner(to, false), corner(from, true), corner(to, true)});
}

void Kit::LayCanopy(const std::string& name, const std::array<v4f, 4>& places) {
    constexpr f32 side = 900;  // metres after which the crowns' heights repeat
    const Plant& strip = plants.at(name);
    const Point size = site.scene.look(strip.canopy).size;
    std::array<Corner, 4> corners;
    for (size_t i = 0; i < corners.size(); i++) {
        const f32 crown = noise(places[i].x / side, places[i].z / side, 36, 1, 185);
        corners[i] = {places[i] + upwards * (strip.height * (0.6f + 0.22f * crown)),
                      {places[i].x / size.x, places[i].z / size.y},
                      shade(grey(1), 0.85f + 0.35f * crown) * build::haze(site, places[i])};
    }
    site.scene.add(strip.canopy, Lighting::Open, corners);
}

}  // namespace corvanta::samplegen::park
