#include "sample/gen/scenery/paint/panorama.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park {

// All the way round, with two rows for each of the pictures'.
class Panorama::Canvas {
public:
    static constexpr int width = parts * columns, height = 2 * rows;

    explicit Canvas(f32 highest) : rowsOfDegree(f32(height) / (highest - bottom)) {}

    Colour& at(int column, int row) { return colours[size_t(row) * width + size_t(column)]; }  // from below
    f32 RoundAt(int column) const { return (f32(column) + 0.5f) / width; }
    f32 DegreesAt(int row) const { return bottom + (f32(row) + 0.5f) / rowsOfDegree; }
    int RowAt(f32 degrees) const { return std::clamp(int((degrees - bottom) * rowsOfDegree), 0, height); }

    // Lays colourAt(round, degrees) over all that is there, up to some height.
    template <class ColourAt>
    void Fill(f32 upTo, const ColourAt& colourAt) {
        sideBySide(width, [&](size_t column) {
            for (int row = 0; row < RowAt(upTo); row++) {
                const Colour over = colourAt(RoundAt(int(column)), DegreesAt(row));
                Colour& under = at(int(column), row);
                const f32 alpha = over.a + under.a * (1 - over.a);
                if (alpha > 0)
                    under = withAlpha(mix(under, over, over.a / alpha), alpha);
            }
        });
    }

    // What has no colour takes that of the row below it, or a dark fringe would show.
    Picture Part(int part) const {
        Picture picture(columns + 2, rows);
        for (int x = 0; x < picture.width; x++) {
            const size_t column = size_t((part * columns + x - 1 + width) % width);
            Colour last = colours[column];
            for (int row = 0; row < rows; row++) {
                const Colour low = colours[size_t(2 * row) * width + column],
                             high = colours[size_t(2 * row + 1) * width + column];
                const f32 alpha = low.a + high.a;
                last = withAlpha(alpha > 0 ? mix(low, high, high.a / alpha) : last, alpha / 2);
                picture.at(x, rows - 1 - row) = last;
            }
        }
        return picture;
    }

    const f32 rowsOfDegree;

private:
    std::vector<Colour> colours = std::vector<Colour>(size_t(width) * height, grey(0, 0));
};

Panorama::Panorama(const Table& table, Colour farAir) : air(farAir) {
    static constexpr struct {
        const char* name;
        Cover cover;
        size_t leastColours;
    } covers[] = {{"sea", &Panorama::LaySea, 2},
                  {"plain", &Panorama::LayPlain, 2},
                  {"mist", &Panorama::LayMist, 1},
                  {"city", &Panorama::BuildCity, 2}};
    for (const Row& row : table) {
        const std::string name = row["range"];
        const auto cover = std::ranges::find(covers, name, [](const auto& known) { return known.name; });
        const FarLand* const land = FarLand::Named(name);
        if (!land && cover == std::end(covers))
            row.fail("no range is called '" + name + "'");
        FarRange range;
        range.colours = coloursOf(row, "colours");
        if (const size_t least = land ? land->leastColours : cover->leastColours;
            range.colours.size() < least)
            row.fail("this range needs at least " + std::to_string(least) + " colours");
        if (row.has("from")) {
            range.from = f32(row.number("from")) / 360;
            range.to = f32(row.number("to")) / 360;
            range.to += range.to < range.from;
        }
        range.low = f32(row.number("low"));
        range.high = f32(row.number("high"));
        if (row.has("clear"))
            range.clarity = f32(row.number("clear"));
        range.seed = u32(400 + 50 * layers.size());
        layers.push_back({range, land, land ? nullptr : cover->cover});
        top = std::max(top, 1.1f * range.high + 0.6f);
    }
}

void Panorama::Raise(Canvas& canvas, const FarRange& range, const FarLand& kind) const {
    constexpr f32 foot = -0.3f, sunk = 0.6f;
    const Relief land(Canvas::width, kind.depth * range.high + kind.leastDepth, [&](FarPlace place) {
        const f32 share = kind.standsAlone ? 1 : range.ShareAt(place.round);
        return kind.height(range, place) * share - sunk * (1 - share);
    });
    const int first = canvas.RowAt(foot);
    sideBySide(Canvas::width, [&](size_t column) {
        land.Trace(
            int(column), canvas.DegreesAt(first), canvas.rowsOfDegree, [&](int row, const Relief::Hit& hit) {
                if (first + row >= Canvas::height)
                    return;
                const f32 haze = 0.45f * std::exp(-std::max(hit.height, 0.0f) / (0.5f + 0.12f * range.high));
                canvas.at(int(column), first + row) =
                    mix(air, inLight(kind.colour(range, hit), hit.lit), range.clarity * (1 - haze));
            });
    });
}

// Brighter where it meets the sky.
void Panorama::LaySea(Canvas& canvas, const FarRange& range) const {
    canvas.Fill(0, [&](f32 round, f32 height) {
        const f32 waves = 0.16f * (noise(round * 4, -height / 4, 40, 2, range.seed) - 0.5f);
        return mix(air, ramp(range.colours, 1 + height / 2.2f + waves), range.clarity);
    });
}

void Panorama::LayPlain(Canvas& canvas, const FarRange& range) const {
    canvas.Fill(0, [&](f32 round, f32 height) {
        const f32 fields = 0.9f * (noise(round * 4, std::log(0.3f - height), 14, 3, range.seed) - 0.5f);
        return mix(air, ramp(range.colours, 0.75f + fields + height / 9), range.clarity);
    });
}

// Torn layers that fade upwards.
void Panorama::LayMist(Canvas& canvas, const FarRange& range) const {
    canvas.Fill(range.high, [&](f32 round, f32 height) {
        const f32 up = (height - range.low) / (range.high - range.low);
        const f32 torn = 0.5f + 0.8f * swells({round, 3.5f * height}, 22, 4, range.seed);
        const f32 density = smoothStep(1, 0.1f, up + 0.55f * (1 - torn)) * smoothStep(-0.35f, 0.1f, up);
        return withAlpha(range.colours[0], range.clarity * density * range.ShareAt(round));
    });
}

// Houses and towers, the farthest first. Each shows two of its sides, and the left one is lit.
void Panorama::BuildCity(Canvas& canvas, const FarRange& range) const {
    constexpr int houses = 900;
    Dice dice(range.seed);
    for (int house = 0; house < houses; house++) {
        const f32 near = f32(house) / houses, round = dice.between(0, 1), share = range.ShareAt(round);
        const f32 centre = smoothStep(-0.5f, 0.6f, swell({round, 0}, 40, range.seed)),
                  rank = dice.between(0, 1);
        const f32 width = dice.between(0.7f, 1.9f) * std::lerp(0.8f, 1.3f, near);
        const f32 highest =
            share * (range.low + (range.high - range.low) * std::pow(rank, 5 - 3.2f * centre) *
                                     std::lerp(1.0f, 0.55f, near));
        const f32 edge = dice.between(0.25f, 0.75f), storey = dice.between(0.3f, 0.44f),
                  bay = dice.between(0.22f, 0.5f);
        const f32 glass = dice.between(0.1f, 0.5f),
                  setBack = dice.chance(0.4f) ? dice.between(0.75f, 0.92f) : 1;
        const Colour wall = shade(ramp(range.colours, dice.between(0, 1)), dice.between(0.86f, 1.1f));
        const bool hasBands = dice.chance(0.4f), hasMast = rank > 0.93f;
        const int left = int(round * Canvas::width), texels = int(width / 360 * Canvas::width);
        for (int x = 0; x < texels && share > 0; x++) {
            const f32 across = f32(x) / f32(texels), out = std::abs(across - 0.5f) * 2;
            const bool isMast = hasMast && x == texels / 2;
            const f32 roof = highest * (out > 0.7f ? setBack : 1) + (isMast ? 0.12f * highest : 0);
            for (int row = canvas.RowAt(-0.2f); row < canvas.RowAt(roof); row++) {
                const f32 height = canvas.DegreesAt(row);
                const bool isWindow = height < roof - 0.25f && std::fmod(height, storey) > 0.45f * storey &&
                                      (hasBands || std::fmod(across * width + 1, bay) > 0.4f * bay);
                const Colour colour =
                    inLight(shade(wall, isWindow && !isMast ? 1 - glass : 1), across < edge ? 0.95f : 0.25f);
                canvas.at((left + x) % Canvas::width, row) =
                    mix(air, colour,
                        range.clarity * (0.7f + 0.3f * near) * (1 - 0.4f * std::exp(-height / 1.5f)));
            }
        }
    }
}

std::vector<Picture> Panorama::Paint() const {
    Canvas canvas(top);
    for (const auto& [range, land, cover] : layers)
        land ? Raise(canvas, range, *land) : (this->*cover)(canvas, range);
    std::vector<Picture> pictures;
    for (int part = 0; part < parts; part++)
        pictures.push_back(canvas.Part(part));
    return pictures;
}

Patch Panorama::PatchAt(f32 from, f32 to) const {
    const f32 part = std::floor((from + to) / 2 * parts);
    const auto column = [&](f32 round) { return (1 + (round * parts - part) * columns) / (columns + 2); };
    constexpr f32 rim = 0.5f / f32(rows);
    return {column(from), rim, column(to), 1 - rim};
}

}  // namespace corvanta::samplegen::park
