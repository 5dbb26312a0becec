#include "sample/gen/scenery/paint/panorama.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park {
namespace {

f32 cloud(f32 round, f32 row, int cells, int octaves, u32 seed) {
    return noise(round, row, cells, octaves, seed);
}

// Sharp crests between rounded hollows.
f32 ridged(f32 round, int cells, u32 seed) {
    f32 height = 0, weight = 1, all = 0;
    for (int octave = 0; octave < 5; octave++) {
        const f32 crest = 1 - std::abs(2 * cloud(round, 0.31f, cells << octave, 1, seed + u32(octave)) - 1);
        height += weight * crest * crest;
        all += weight;
        weight *= 0.48f;
    }
    return height / all;
}

// The steps of a skyline: each house has its own height.
f32 stepped(f32 round, int houses, u32 seed, f32 spread) {
    const f32 house = std::floor(round * f32(houses));
    return std::pow(cloud((house + 0.5f) / f32(houses), 0.7f, houses, 1, seed), spread);
}

// The skirt below the picture goes on with its lowest row, which therefore has one colour all round.
void evenOutFoot(Picture& picture) {
    const int rows = picture.height / 2, blended = rows / 3;
    Colour sum{0, 0, 0, 0};
    for (int x = 0; x < picture.width; x++) {
        const Colour foot = picture.at(x, picture.height - 1);
        sum = {sum.r + foot.r, sum.g + foot.g, sum.b + foot.b, sum.a + foot.a};
    }
    const f32 share = 1 / f32(picture.width);
    const Colour even{sum.r * share, sum.g * share, sum.b * share, sum.a * share};
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++)
            picture.at(x, y) =
                mix(picture.at(x, y), even, smoothStep(f32(rows - blended), f32(rows - 2), f32(y % rows)));
}

}  // namespace

Panorama::Panorama(const Table& table) {
    for (const Row& row : table) {
        Colours colours;
        for (const std::string& colour : row.words("colours"))
            colours.push_back(parseColour(colour));
        if (const size_t least = row["range"] == "peaks" ? 3 : 2; colours.size() < least)
            row.fail("this range needs at least " + std::to_string(least) + " colours");
        const bool isPart = row.has("from");
        ranges.push_back({row["range"], isPart ? f32(row.number("from")) / 360 : 0,
                          isPart ? f32(row.number("to")) / 360 : 1, f32(row.number("low")),
                          f32(row.number("high")), colours,
                          row.has("clear") ? f32(row.number("clear")) : 0.8f, u32(400 + 20 * ranges.size())});
        constexpr const char* kinds[] = {"peaks", "mesas", "volcanoes", "hills", "terraces", "forest",
                                         "firs",  "city",  "dunes",     "sea",   "plain"};
        if (std::ranges::find(kinds, ranges.back().kind) == std::end(kinds))
            row.fail("no range is called '" + ranges.back().kind + "'");
        top = std::max(top, ranges.back().high + 0.6f);
    }
}

// Of a range's crest at a share of the way round; below the bottom where there is none.
f32 Panorama::HeightAt(const Range& range, f32 round) const {
    constexpr f32 ending = 0.05f;  // over which a range sinks at its ends
    f32 share = 1;
    if (range.to - range.from < 1) {
        const f32 along = std::fmod(round - range.from + 2, 1.0f), length = range.to - range.from;
        if (along > length)
            return bottom - 1;
        const f32 run = std::min(ending, length / 2.5f);
        share = smoothStep(0, run, along) * smoothStep(0, run, length - along);
    }
    const std::string& kind = range.kind;
    const u32 seed = range.seed;
    f32 height = 0;
    if (kind == "peaks") {
        height = smoothStep(0.15f, 0.95f,
                            0.6f * ridged(round, 13, seed) + 0.55f * cloud(round, 0.2f, 6, 1, seed + 7));
    } else if (kind == "mesas") {
        const f32 table = cloud(round, 0.4f, 26, 2, seed), step = cloud(round, 0.6f, 60, 2, seed + 3);
        const f32 rank = 0.55f + 0.45f * smoothStep(0.35f, 0.65f, cloud(round, 0.1f, 13, 1, seed + 6));
        height =
            0.8f * rank * smoothStep(0.5f, 0.512f, table) * (0.84f + 0.16f * smoothStep(0.45f, 0.5f, step)) +
            0.18f * smoothStep(0.34f, 0.56f, table) + 0.025f * cloud(round, 0, 200, 2, seed + 5);
    } else if (kind == "volcanoes") {
        for (int cone = 0; cone < 7; cone++) {
            const f32 place = (f32(cone) + 0.7f * cloud(f32(cone) / 7, 0.1f, 7, 1, seed)) / 7;
            const f32 size = 0.45f + 0.55f * cloud(f32(cone) / 7, 0.8f, 7, 1, seed + 2);
            const f32 away = std::abs(std::remainder(round - place, 1.0f)) / (0.075f * size + 0.02f);
            const f32 slope = std::exp(-1.5f * away) * 1.28f;
            height = std::max(height, size * std::min(slope, 1 + 0.03f * cloud(round, 0, 180, 1, seed + 4)));
        }
        height += 0.02f * cloud(round, 0, 150, 3, seed + 5);
    } else if (kind == "city") {
        const f32 centre = smoothStep(0.3f, 0.7f, cloud(round, 0.5f, 8, 2, seed + 6));
        height = 0.12f + (0.25f + 0.75f * centre) * std::max(0.55f * stepped(round, 260, seed, 1.2f),
                                                             stepped(round, 150, seed + 1, 2.6f));
    } else if (kind == "sea" || kind == "plain") {
        return 0;
    } else if (kind == "dunes") {
        height = 0.6f * ridged(round, 17, seed) + 0.4f * cloud(round, 0.1f, 9, 2, seed + 1);
    } else {
        height = smoothStep(0.12f, 0.88f, cloud(round, 0.3f, 9, 3, seed));
        if (kind == "firs" || kind == "forest")
            height += (kind == "firs" ? 0.5f : 0.3f) / std::max(range.high, 1.0f) *
                      std::abs(2 * cloud(round, 0.9f, kind == "firs" ? 512 : 256, 2, seed + 3) - 1);
    }
    return std::lerp(range.low, range.high, std::min(height, 1.0f)) * share + (share - 1) * 0.4f;
}

Colour Panorama::ColourAt(const Range& range, f32 round, f32 height, f32 crest) const {
    const std::string& kind = range.kind;
    const Colours& colours = range.colours;
    const u32 seed = range.seed;
    const f32 up = std::clamp(height / range.high, 0.0f, 1.0f), below = (crest - height) / range.high;
    // The side that faces the light, by the slope of the crest and of gullies that run down from it.
    const auto gully = [&](f32 at) {
        return cloud(at + 0.012f * (noise(at, up, 24, 2, seed + 9) - 0.5f), 0.35f + 0.12f * up, 90, 3,
                     seed + 8);
    };
    const f32 lit =
        std::clamp(0.5f + 5 * (gully(round + 0.0014f) - gully(round - 0.0014f)) +
                       0.09f * (HeightAt(range, round + 0.002f) - HeightAt(range, round - 0.002f)),
                   0.0f, 1.0f);
    Colour colour;
    if (kind == "peaks") {  // snow lies above a ragged line, and longer in the shade
        const Colours rock(colours.begin(), colours.end() - 1);
        colour = ramp(rock, 0.25f + 0.6f * lit - 0.15f * up);
        const f32 line = 0.44f + 0.3f * (noise(round, up, 70, 3, seed + 10) - 0.5f) + 0.12f * lit;
        const Colour snow = mix(mix(colours.back(), rgb(0x8CA4C4), 0.42f), colours.back(), lit);
        colour = mix(colour, snow, smoothStep(line - 0.03f, line + 0.05f, up));
    } else if (kind == "mesas") {
        const f32 strata = noise(0.3f, up + 0.012f * cloud(round, 0, 60, 2, seed), 22, 2, seed + 11);
        colour = shade(ramp(colours, 0.5f + 1.5f * (strata - 0.5f)), 0.86f + 0.24f * lit);
        colour = mix(colour, shade(colours[0], 0.95f), 0.6f * smoothStep(0.24f, 0.1f, up));
    } else if (kind == "terraces") {
        const f32 step = std::fmod(up * 13 + 0.8f * cloud(round, 0.2f, 30, 2, seed + 12), 1.0f);
        colour = shade(ramp(colours, 0.3f + 0.45f * smoothStep(0.15f, 0.5f, step)), 0.85f + 0.3f * lit);
    } else if (kind == "city") {
        const f32 house = stepped(round, 260, seed + 13, 1);
        const bool isWindow = std::fmod(height * 5.5f, 1.0f) > 0.45f && std::fmod(round * 1022, 2.0f) > 0.9f;
        colour = shade(ramp(colours, house), isWindow ? 0.8f : 1.0f);
    } else if (kind == "sea") {  // brighter where it meets the sky
        colour =
            ramp(colours, 1 + height / 2.2f + 0.16f * (noise(round * 4, -height / 4, 40, 2, seed) - 0.5f));
    } else if (kind == "plain") {
        colour =
            ramp(colours,
                 0.75f + 0.9f * (noise(round * 4, std::log(0.3f - height), 14, 3, seed) - 0.5f) + height / 9);
    } else {
        const f32 woods = noise(round, up * 0.4f, kind == "dunes" ? 20 : 60, 3, seed + 14);
        colour = ramp(colours, 0.15f + 0.45f * lit + 0.75f * (woods - 0.35f));
        if (kind == "firs" || kind == "forest")
            colour = shade(colour, 0.82f + 0.4f * noise(round * 4, up * 2, 128, 1, seed + 15));
    }
    // Air lies thickest at the foot.
    return withAlpha(colour,
                     range.clarity * (0.86f + 0.14f * smoothStep(0, 0.3f, up)) *
                         smoothStep(-0.5f, 1, below * range.high / (top - bottom) * f32(rows) + 0.5f));
}

Picture Panorama::Paint() const {
    Picture picture(columns + 2, 2 * rows, withAlpha(ranges.empty() ? grey(0.5f) : ranges[0].colours[0], 0));
    constexpr f32 foot = -0.25f;  // degrees down to which mountains stand on the plain
    for (int half = 0; half < 2; half++)
        for (int x = 0; x < picture.width; x++) {
            const f32 round = std::fmod((f32(half * columns + x) - 0.5f) / (2 * columns) + 1, 1.0f);
            for (const Range& range : ranges) {
                const f32 crest = HeightAt(range, round);
                for (int y = 0; y < rows; y++) {
                    const f32 height = top + (bottom - top) * (f32(y) + 0.5f) / f32(rows);
                    const bool isFlat = range.kind == "sea" || range.kind == "plain";
                    if (height > crest || (!isFlat && (crest < 0.02f || height < foot)))
                        continue;
                    const Colour over = ColourAt(range, round, height, crest);
                    Colour& under = picture.at(x, half * rows + y);
                    const f32 share = isFlat ? 1 : std::min(1.0f, over.a / range.clarity);
                    under = withAlpha(mix(under, over, under.a > 0 ? share : 1),
                                      std::lerp(under.a, range.clarity, share));
                }
            }
        }
    evenOutFoot(picture);
    return picture;
}

Patch Panorama::PatchAt(f32 from, f32 to) const {
    const int half = (from + to) / 2 >= 0.5f;
    const auto column = [&](f32 round) { return (1 + (round * 2 - f32(half)) * columns) / (columns + 2); };
    constexpr f32 rim = 0.25f / f32(rows);
    return {column(from), f32(half) / 2 + rim, column(to), f32(half + 1) / 2 - rim};
}

}  // namespace corvanta::samplegen::park
