#pragma once

#include "platform/gfx/raster/cells/cell.h"

// The second stage: finds the texels of cells. All addresses are worked out before the first is read, so that
// many reads are under way at once.
namespace platform::raster {
namespace {

// Where the pixels of a cell meet one level of a texture.
struct Addresses {
    Ints index;        // of the upper left texel
    Halves fractions;  // sixteenths of the way to the next texel, across and down
};

// The texel replaces its address: the less room samples take in the nearest cache, the more is left for the
// texture.
union Sample {
    Addresses address;
    Colours texel;
};

struct Coordinates {
    Reals u, v, q;  // u and v in sixteenths of a texel on the first level

    Coordinates(const Sources& sources, const Cell& cell) {
        const CellValues values(sources, cell);
        u = values.of(sources.texture[0]);
        v = values.of(sources.texture[1]);
        q = values.of(sources.texture[2]);
        if (sources.perspective) {
            const Reals scale = 1.0f / q;
            u *= scale;
            v *= scale;
        }
    }
};

// How a level is read, for each pixel.
struct LevelRules {
    Shorts keep, set, low, high, step;
    Ints first;

    static LevelRules ofFirst(const TextureLevels& levels) {
        const auto both = [&](const TextureLevels::Both* row) {
            return Shorts(all(std::bit_cast<u32>(*row)));
        };
        return {both(levels.keep), both(levels.set),  both(levels.low),
                both(levels.high), both(levels.step), Ints{}};
    }
    static LevelRules of(const TextureLevels& levels, Ints number) {
        const auto both = [&](const TextureLevels::Both* row) { return Shorts(lookUp(row, number)); };
        return {both(levels.keep), Shorts{},          both(levels.low),
                both(levels.high), both(levels.step), Ints(lookUp(levels.first, number))};
    }
};

// A linear filter without fractions gives the nearest texel. `repeats` is the paint's.
template <bool repeats>
class Addressing {
public:
    explicit Addressing(const Paint& paint) : foldU(all(paint.fold[0])), foldV(all(paint.fold[1])) {}

    // `linear` has all bits set for pixels with a linear filter.
    Addresses of(Reals u, Reals v, const LevelRules& level, Words linear) const {
        const Ints across = rounded(u), down = rounded(v);
        Shorts at;
        if constexpr (repeats) {
            const Halves half = Halves(linear) & 8;
            at = Shorts(lowAndHigh(Halves(across), Halves(down << 16)) - half) & level.keep;
        } else {
            const Words half = linear & 8;
            at = paired(Ints(Words(across) - half) & foldU, Ints(Words(down) - half) & foldV);
            at = least(greatest((at & level.keep) | level.set, level.low), level.high);
        }
        return {dotProduct(at >> 4, level.step) + level.first, Halves(at) & Halves(linear) & 15};
    }

private:
    Ints foldU, foldV;
};

// From a to b by sixteenths, times 16.
inline Halves between(Halves a, Halves b, Halves fraction) { return (a << 4) + (b - a) * fraction; }

// Reads the texels at addresses, and mixes them. With one colour only alphas differ.
template <bool oneColour>
class Filter {
public:
    explicit Filter(const TextureLevels& levels)
        : texels(levels.pairs), colour(Colours::of(all(levels.texel & 0xFFFFFF))) {}

    [[gnu::always_inline]] Colours operator()(const Addresses& at) const {
        const i32* const index = reinterpret_cast<const i32*>(&at.index);
        const Halves down = highTwice(at.fractions), weights = (down << 8) + (16 - down);
        const Halves right = lowTwice(at.fractions), left = 16 - right;
        if constexpr (oneColour) {
            const Halves sides = weightedBytes(gatherAlphas(texels, index), weights);
            const Ints alpha = dotProduct(Shorts(sides), Shorts(lowAndHigh(left, right)));
            return {colour.redBlue, colour.greenAlpha | Halves(alpha << 8 & 0xFF0000)};
        }
        Words words[4];  // red and blue, green and alpha of the left pair; the same of the right one
        gatherQuads(texels, index, words);
        const auto channels = [&](int i) {
            return (weightedBytes(words[i], weights) * left + weightedBytes(words[i + 2], weights) * right) >>
                   8;
        };
        return {channels(0), channels(1)};
    }

private:
    const gs::TexelPair* texels;
    Colours colour;
};

// Base 2, with an error below 0.01.
inline Reals logarithm(Reals value) {
    const Words bits = Words(value) & 0x7FFFFFFF;
    const Reals part = Reals((bits & 0x7FFFFF) | 0x3F800000) - 1.0f;
    return real(Ints(bits >> 23) - 127) + (part + part * (1.0f - part) * 0.34375f);
}

inline Words allBitsIf(bool condition) { return all(condition ? ~0u : 0u); }

template <bool repeats, bool oneColour>
[[gnu::flatten]] void sampleFirstLevel(const Paint& paint, const Sources& sources,
                                       std::span<const Cell> cells, Sample* samples) {
    const Addressing<repeats> addressing(paint);
    const LevelRules level = LevelRules::ofFirst(paint.level);
    const Words linear = allBitsIf(paint.magnifyLinear);
    for (size_t i = 0; i < cells.size(); i++) {
        const Coordinates at(sources, cells[i]);
        samples[i].address = addressing.of(at.u, at.v, level, linear);
    }
    const Filter<oneColour> filtered(paint.level);
    for (size_t i = 0; i < cells.size(); i++)
        samples[i].texel = filtered(samples[i].address);
}

// Each pixel picks its level and its filter by Q. Cells between two levels are noted, and get the second one
// in loops of their own.
template <bool repeats, bool oneColour, bool mixes>
[[gnu::flatten]] void sampleLevels(const Paint& paint, const Sources& sources, std::span<const Cell> cells,
                                   Sample* samples) {
    struct Mixed {
        Reals u, v;
        Ints level;  // in sixteenths
        size_t cell;
    };
    Mixed mixed[CellQueue::round];
    size_t mixedCount = 0;

    const Addressing<repeats> addressing(paint);
    const Reals bias = all(paint.levelBias), steepness = all(paint.levelScale);
    const Ints last = all(paint.lastLevel);
    const Words magnified = allBitsIf(paint.magnifyLinear), minified = allBitsIf(paint.minifyLinear);
    const auto addressOn = [&](Ints number, Reals u, Reals v, Words linear) {
        const Reals scale = Reals((127 - number) << 23);  // 2^-number
        return addressing.of(u * scale, v * scale, LevelRules::of(paint.level, number), linear);
    };
    for (size_t i = 0; i < cells.size(); i++) {
        const Coordinates at(sources, cells[i]);
        const Ints wanted = rounded(bias - logarithm(at.q) * steepness);
        const Ints level = least(greatest(wanted, Ints{}), last * 16);
        const Words linear = select(above(wanted, Ints{}), minified, magnified);
        samples[i].address = addressOn((mixes ? level : level + 8) >> 4, at.u, at.v, linear);
        if constexpr (mixes) {
            mixed[mixedCount] = {at.u, at.v, level, i};
            mixedCount += (bitsOf(above(level & 15, Ints{})) & cells[i].covered) != 0;
        }
    }
    const Filter<oneColour> filtered(paint.level);
    for (size_t i = 0; i < cells.size(); i++)
        samples[i].texel = filtered(samples[i].address);

    Addresses addresses[CellQueue::round];
    for (size_t i = 0; i < mixedCount; i++)
        addresses[i] = addressOn((mixed[i].level + 15) >> 4, mixed[i].u, mixed[i].v, minified);
    for (size_t i = 0; i < mixedCount; i++) {
        const Colours far = filtered(addresses[i]);
        const Halves fraction = lowTwice(Halves(mixed[i].level & 15));
        Colours& near = samples[mixed[i].cell].texel;
        near = {between(near.redBlue, far.redBlue, fraction) >> 4,
                between(near.greenAlpha, far.greenAlpha, fraction) >> 4};
    }
}

// Whether the first level is enough for all cells. The sign of Q doesn't matter.
[[gnu::flatten]] inline bool areMagnified(const Paint& paint, const Sources& sources,
                                          std::span<const Cell> cells) {
    const Ints from = Ints(all(paint.nearQ));
    return std::ranges::all_of(cells, [&](const Cell& cell) {
        const Ints q = Ints(CellValues(sources, cell).of(sources.texture[2])) & 0x7FFFFFFF;
        return (cell.covered & ~bitsOf(above(q, from))) == 0;
    });
}

template <bool repeats, bool oneColour>
void sample(const Paint& paint, const Sources& sources, std::span<const Cell> cells, Sample* samples) {
    if (!paint.choosesLevels() || (paint.levelScale > 0 && areMagnified(paint, sources, cells)))
        return sampleFirstLevel<repeats, oneColour>(paint, sources, cells, samples);
    const bool mixes = paint.levels == Paint::Levels::Mixed;
    (mixes ? sampleLevels<repeats, oneColour, true>
           : sampleLevels<repeats, oneColour, false>)(paint, sources, cells, samples);
}

inline void sampleAnywhere(const Paint& paint, const Sources&, std::span<const Cell> cells, Sample* samples) {
    for (size_t i = 0; i < cells.size(); i++)
        samples[i].texel = Colours::of(all(paint.level.texel));
}

using Sampler = void (*)(const Paint& paint, const Sources& sources, std::span<const Cell> cells,
                         Sample* samples);

inline Sampler samplerFor(const Paint& paint) {
    if (paint.level.variety == gs::Variety::None)
        return sampleAnywhere;
    static constexpr Sampler samplers[2][2] = {{sample<false, false>, sample<false, true>},
                                               {sample<true, false>, sample<true, true>}};
    return samplers[paint.repeats][paint.level.variety == gs::Variety::Alpha];
}

}  // namespace
}  // namespace platform::raster
