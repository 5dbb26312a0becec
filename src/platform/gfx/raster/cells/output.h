#pragma once

#include "platform/gfx/raster/cells/sampling.h"

// The last stage: gives cells their colours, and blends them into the tile.
namespace platform::raster {
namespace {

enum class Blending { None, Mix, Any };  // Mix: (source - destination) x source alpha + destination

inline Blending blendingOf(const Paint& paint) {
    const bool mixes = paint.a == Paint::Source && paint.b == Paint::Destination &&
                       paint.c == Paint::SourceAlpha && paint.d == Paint::Destination && paint.clampColour;
    return !paint.blend ? Blending::None : mixes ? Blending::Mix : Blending::Any;
}

inline Halves limited(Shorts channels) { return Halves(least(greatest(channels, Shorts{}), 255 - Shorts{})); }
inline Halves limited(Halves channels) { return Halves(least(Shorts(channels), 255 - Shorts{})); }

inline Colours shaded(const Sources& sources, const Cell& cell) {
    const CellValues values(sources, cell);
    const auto two = [&](int low, int high) {
        return limited(
            paired(truncated(values.of(sources.colour[low])), truncated(values.of(sources.colour[high]))));
    };
    return {two(0, 2), two(1, 3)};
}

inline Colours modulated(const Colours& texel, const Colours& colour) {
    return {limited(texel.redBlue * colour.redBlue >> 7), limited(texel.greenAlpha * colour.greenAlpha >> 7)};
}

inline Colours textured(const Paint& paint, const Colours& texel, const Colours& colour) {
    using enum Paint::Function;
    Colours result = paint.function == Decal ? texel : modulated(texel, colour);
    if (paint.function == Highlight || paint.function == Highlight2) {
        const Halves added = colour.alphas();
        const Halves alpha =
            paint.function == Highlight ? limited(texel.greenAlpha + added) : texel.greenAlpha;
        result = {limited(result.redBlue + added), lowAndHigh(limited(result.greenAlpha + added), alpha)};
    }
    if (!paint.textureAlpha)
        result.greenAlpha = lowAndHigh(result.greenAlpha, colour.greenAlpha);
    return result;
}

inline Colours fogged(const Paint& paint, const Colours& colour, Reals amount) {
    const Halves own = limited(paired(truncated(amount), truncated(amount))), rest = 256 - own;
    const Colours fog = Colours::of(all(std::bit_cast<u32>(paint.fogColour)));
    return {(colour.redBlue * own + fog.redBlue * rest) >> 8,
            lowAndHigh((colour.greenAlpha * own + fog.greenAlpha * rest) >> 8, colour.greenAlpha)};
}

// (a - b) x c / 128 + d, rounded down; the alpha is the source's.
template <Blending blending>
class Blender {
public:
    explicit Blender(const Paint& paint)
        : sourceSign(signOf(paint, Paint::Source)),
          destinationSign(signOf(paint, Paint::Destination)),
          sourceAdded(bitsIf(paint.d == Paint::Source)),
          destinationAdded(bitsIf(paint.d == Paint::Destination)),
          sourceFactor(bitsIf(paint.c == Paint::SourceAlpha)),
          destinationFactor(bitsIf(paint.c == Paint::DestinationAlpha)),
          fixedFactor(bitsIf(paint.c == Paint::Fixed) & paint.fixed),
          keptBits(bitsIf(paint.clampColour) | 255) {}

    void draw(const Colours& source, Mask drawn, Words& target) const {
        const Words stored = target;
        target = select(drawn, blend(source, stored), stored);
    }
    // Of the pixels that are drawn, only the bits that are written change.
    void draw(const Colours& source, Mask drawn, Words written, Words& target) const {
        const Words stored = target;
        target = select(drawn, (blend(source, stored) & written) | (stored & ~written), stored);
    }

private:
    Halves sourceSign, destinationSign;  // in the difference
    Halves sourceAdded, destinationAdded, sourceFactor, destinationFactor, fixedFactor, keptBits;

    Words blend(const Colours& source, Words stored) const {
        if constexpr (blending == Blending::None)
            return source.pixels();
        const Colours destination = Colours::of(stored);
        const Halves factor = blending == Blending::Mix
                                  ? source.alphas()
                                  : highTwice((source.greenAlpha & sourceFactor) |
                                              (destination.greenAlpha & destinationFactor) | fixedFactor);
        const Shorts green = channels(source.greenAlpha, destination.greenAlpha, factor);
        return packedBytes(channels(source.redBlue, destination.redBlue, factor),
                           Shorts(lowAndHigh(Halves(green), source.greenAlpha)));
    }

    static Halves signOf(const Paint& paint, Paint::Colour colour) {
        return u16((paint.a == colour) - (paint.b == colour)) - Halves{};
    }
    static Halves bitsIf(bool condition) { return u16(-condition) - Halves{}; }

    Shorts channels(Halves source, Halves destination, Halves factor) const {
        const auto scaled = [&](Halves difference) {
            return highProduct(Shorts(difference << 5), Shorts(factor << 4));
        };
        if constexpr (blending == Blending::Mix)
            return scaled(source - destination) + Shorts(destination);
        const Shorts sum = scaled(source * sourceSign + destination * destinationSign) +
                           Shorts((source & sourceAdded) | (destination & destinationAdded));
        return sum & Shorts(keptBits);
    }
};

class AlphaTest {
public:
    explicit AlphaTest(const Paint& paint)
        : low(all(paint.alphaLow)),
          high(all(paint.alphaHigh)),
          inside(maskOf(paint.alphaInverted ? 0 : allLanes)) {}

    Mask passing(const Colours& colour) const {
        const Ints alpha = Ints(colour.greenAlpha) >> 16;
        return negative((alpha - low) | (high - alpha)) ^ inside;
    }

private:
    Ints low, high;
    Mask inside;
};

// Tests the depth again: earlier cells may have written theirs since this one was compared.
inline Mask stillNearer(const Paint& paint, Mask covered, Words depth, Words stored) {
    using enum Paint::Depth;
    if (paint.depthTest == Greater)
        return DepthBuffer<Greater>(paint).passing(covered, depth, stored);
    return paint.depthTest == GreaterEqual ? DepthBuffer<GreaterEqual>(paint).passing(covered, depth, stored)
                                           : covered;
}

// `samples` is null without a texture.
template <bool gouraud, Blending blending>
[[gnu::flatten]] void writeCells(const Paint& paint, const Sources& sources, std::span<const Cell> cells,
                                 const Sample* samples, const Words* depths, Tile& tile) {
    const Blender<blending> blender(paint);
    const AlphaTest alphaTest(paint);
    const DepthBuffer<Paint::Depth::None> depthBuffer(paint);
    const Words written = all(~paint.keep), writtenOnFailure = all(~paint.keep & paint.failColour);
    const bool modulates = paint.function == Paint::Function::Modulate && paint.textureAlpha;
    const bool hasFog = paint.fogged, testsAlpha = paint.alphaTest,
               late = depthWriteOf(paint) == DepthWrite::Late;
    u32* const colours = tile.colour;

    const auto colourOf = [&](const Cell& cell) {
        return gouraud ? shaded(sources, cell) : Colours::of(all(sources.flatColour[cell.source]));
    };
    if (samples && modulates && !hasFog && !testsAlpha && paint.keep == 0) {  // the usual case
        for (size_t i = 0; i < cells.size(); i++)
            blender.draw(modulated(samples[i].texel, colourOf(cells[i])), maskOf(cells[i].covered),
                         wordsAt(colours, cells[i].place().colour));
        return;
    }

    for (size_t i = 0; i < cells.size(); i++) {
        const Cell& cell = cells[i];
        Colours colour = colourOf(cell);
        if (samples)
            colour =
                modulates ? modulated(samples[i].texel, colour) : textured(paint, samples[i].texel, colour);
        if (hasFog)
            colour = fogged(paint, colour, CellValues(sources, cell).of(sources.texture[3]));

        Mask drawn = maskOf(cell.covered);
        Words bits = written;
        if (testsAlpha) {
            const Mask passed = alphaTest.passing(colour);
            bits = select(passed, written, writtenOnFailure);
            if (late) {
                Words& storedDepth = wordsAt(tile.depth, cell.place().depth);
                drawn = stillNearer(paint, drawn, depths[i], storedDepth);
                depthBuffer.write(drawn & passed, depths[i], storedDepth);
            }
        }
        blender.draw(colour, drawn, bits, wordsAt(colours, cell.place().colour));
    }
}

using Writer = void (*)(const Paint& paint, const Sources& sources, std::span<const Cell> cells,
                        const Sample* samples, const Words* depths, Tile& tile);

inline Writer writerFor(const Paint& paint, const Sources& sources) {
    using enum Blending;
    static constexpr Writer writers[2][3] = {
        {writeCells<false, None>, writeCells<false, Mix>, writeCells<false, Any>},
        {writeCells<true, None>, writeCells<true, Mix>, writeCells<true, Any>}};
    return writers[sources.gouraud][int(blendingOf(paint))];
}

}  // namespace
}  // namespace platform::raster
