#include <algorithm>
#include <array>
#include <utility>

#include "platform/gfx/raster/spans.h"
#include "platform/gfx/raster/texels.h"

// Four pixels at a time, one routine for each kind of paint that is common.
namespace platform::raster {
namespace {

enum class Texturing { None, Nearest, Linear, Levels };
enum class Blending { None, Mix, Any };  // Mix: (source - destination) x source alpha + destination

Whole limited(Whole colour) {
    return _mm_min_epi16(_mm_max_epi16(colour, _mm_setzero_si128()), _mm_set1_epi16(255));
}

// The alpha of each pixel to all its channels.
Whole alphas(Whole colour) { return _mm_shufflehi_epi16(_mm_shufflelo_epi16(colour, 0xFF), 0xFF); }

// Takes the alpha channel from one and the rest from the other.
Whole withAlpha(Whole colour, Whole alpha) {
    return select(_mm_set1_epi64x(i64(0xFFFF000000000000)), alpha, colour);
}

Whole product(Whole a, Whole b) { return _mm_srli_epi16(_mm_mullo_epi16(a, b), 7); }  // of bytes, x 1 / 128

Whole textured(const Paint& paint, Whole texel, Whole colour) {
    const Whole modulated = _mm_min_epi16(product(texel, colour), _mm_set1_epi16(255));
    Whole result = modulated;
    if (paint.function != Paint::Function::Modulate) {
        const Whole alpha = alphas(colour);
        const Whole lit = limited(_mm_add_epi16(product(texel, colour), alpha));
        result = paint.function == Paint::Function::Decal ? texel : lit;
        result = withAlpha(result, paint.function == Paint::Function::Highlight
                                       ? limited(_mm_add_epi16(texel, alpha))
                                       : texel);
    }
    return paint.textureAlpha ? result : withAlpha(result, colour);
}

Colours fogged(const Colours& colour, Real amount, Whole fogColour) {
    const Whole zero = _mm_setzero_si128();
    const Whole bytes = limited(_mm_packs_epi32(_mm_cvttps_epi32(amount), zero));
    const Colours fog = spread(_mm_unpacklo_epi16(bytes, zero));
    const auto mix = [&](Whole own, Whole part) {
        const Whole rest = _mm_sub_epi16(_mm_set1_epi16(256), part);
        const Whole sum = _mm_add_epi16(_mm_mullo_epi16(own, part), _mm_mullo_epi16(fogColour, rest));
        return withAlpha(_mm_srli_epi16(sum, 8), own);
    };
    return {mix(colour.first, fog.first), mix(colour.second, fog.second)};
}

// (a - b) x factor / 128, rounded down.
Whole scaledDifference(Whole a, Whole b, Whole factor) {
    return _mm_mulhi_epi16(_mm_slli_epi16(_mm_sub_epi16(a, b), 5), _mm_slli_epi16(factor, 4));
}

Whole blendedAsAsked(const Paint& paint, Whole source, Whole destination) {
    const Whole choice[3] = {source, destination, _mm_setzero_si128()};
    const Whole factor = paint.c == Paint::SourceAlpha        ? alphas(source)
                         : paint.c == Paint::DestinationAlpha ? alphas(destination)
                                                              : _mm_set1_epi16(paint.fixed);
    const Whole sum =
        _mm_add_epi16(scaledDifference(choice[paint.a], choice[paint.b], factor), choice[paint.d]);
    return paint.clampColour ? sum : _mm_and_si128(sum, _mm_set1_epi16(255));
}

// The two 64-bit depths of each pair of pixels, cut to their whole parts.
Whole wholeDepths(Whole first, Whole second) {
    return _mm_castps_si128(
        _mm_shuffle_ps(_mm_castsi128_ps(first), _mm_castsi128_ps(second), _MM_SHUFFLE(3, 1, 3, 1)));
}

Whole greater(Whole a, Whole b) {  // without sign
    const Whole sign = _mm_set1_epi32(i32(0x80000000));
    return _mm_cmpgt_epi32(_mm_xor_si128(a, sign), _mm_xor_si128(b, sign));
}

Whole limitedDepth(const Paint& paint, Whole depth) {
    if (paint.depthLimit == 0xFFFFFFFF)
        return depth;
    const Whole limit = _mm_set1_epi32(i32(paint.depthLimit));
    return select(greater(depth, limit), limit, depth);
}

// A mask of all bits or none.
Whole when(bool condition) { return _mm_set1_epi32(condition ? -1 : 0); }

// A value of each of four pixels, by the distance from x0.
struct Planar {
    Real start, step;

    Planar(Real starts, Real steps, int lane) : start(all(starts, lane)), step(all(steps, lane)) {}
    Real at(Real distance) const { return start + distance * step; }

    static Real all(Real from, int lane) { return _mm_set1_ps(from[lane]); }
};

// R, G, B and A of each of four pixels.
Colours colourAt(Real start, Real step, Real distance) {
    const auto pixel = [&](int i) { return _mm_cvttps_epi32(start + Planar::all(distance, i) * step); };
    return {limited(_mm_packs_epi32(pixel(0), pixel(1))), limited(_mm_packs_epi32(pixel(2), pixel(3)))};
}

Whole nearer(const Paint& paint, Whole depth, Whole stored) {
    if (paint.depthTest == Paint::Depth::GreaterEqual)
        return _mm_xor_si128(greater(stored, depth), when(true));
    return paint.depthTest == Paint::Depth::Greater ? greater(depth, stored) : when(true);
}

Whole alphaPasses(const Paint& paint, Whole source) {
    const Whole alpha = _mm_srli_epi32(source, 24);
    const Whole inside = _mm_and_si128(_mm_cmpgt_epi32(alpha, _mm_set1_epi32(paint.alphaLow - 1)),
                                       _mm_cmpgt_epi32(_mm_set1_epi32(paint.alphaHigh + 1), alpha));
    return _mm_xor_si128(inside, when(paint.alphaInverted));
}

template <Texturing texturing>
Colours texel(const Paint& paint, const Sampler& sampler, bool perspective, Real u, Real v, Real q) {
    if (perspective) {
        const Real scale = _mm_set1_ps(1) / q;
        u = u * scale;
        v = v * scale;
    }
    return texturing == Texturing::Nearest  ? sampler.nearest(paint.level[0], u, v)
           : texturing == Texturing::Linear ? sampler.linear(paint.level[0], u, v)
                                            : sampler.levels(u, v, q);
}

template <Blending blending>
Whole blended(const Paint& paint, const Colours& colour, Whole source, Whole stored) {
    const Colours old = unpack(stored);
    const auto blend = [&](Whole a, Whole b) {
        return blending == Blending::Mix ? _mm_add_epi16(scaledDifference(a, b, alphas(a)), b)
                                         : blendedAsAsked(paint, a, b);
    };
    const Whole result = _mm_packus_epi16(blend(colour.first, old.first), blend(colour.second, old.second));
    return select(_mm_set1_epi32(i32(0xFF000000)), source, result);
}

// Flattened: left to itself, the compiler calls the steps of so many routines, and their numbers go through
// memory.
template <Texturing texturing, bool tests, bool depths, Blending blending>
[[gnu::flatten]] void drawRows(const Paint& paint, const Values& values, const Rows& rows, Tile& tile) {
    const Sampler sampler(paint);
    const Whole lanes = _mm_set_epi32(3, 2, 1, 0);
    const Whole written = _mm_set1_epi32(i32(~paint.keep));
    const Whole fogColour = _mm_set_epi16(0, paint.fogColour[2], paint.fogColour[1], paint.fogColour[0], 0,
                                          paint.fogColour[2], paint.fogColour[1], paint.fogColour[0]);
    const u64 depthRight = values.depthRight;
    const Whole depthStep = _mm_set1_epi64x(i64(depthRight * 4));
    const Real still = _mm_setzero_ps();
    const bool oneColour = !_mm_movemask_ps(
        _mm_or_ps(_mm_cmpneq_ps(values.colourRight, still), _mm_cmpneq_ps(values.colourDown, still)));
    const Colours firstColour = oneColour ? colourAt(values.colour, still, still) : Colours{};

    for (i32 row = rows.top; row < rows.bottom; row++) {
        const auto [left, right] = rows.run[row];
        if (left >= right)
            continue;
        const Real down = _mm_set1_ps(f32(tile.y + row) - values.y0);
        const Real colourStart = values.colour + down * values.colourDown;
        const Real textureStart = values.texture + down * values.textureDown;
        const Planar s(textureStart, values.textureRight, 0), t(textureStart, values.textureRight, 1);
        const Planar q(textureStart, values.textureRight, 2), fog(textureStart, values.textureRight, 3);

        i32 column = left & ~3;
        const u64 firstDepth =
            values.depth + u64(tile.x + column) * depthRight + u64(tile.y + row) * values.depthDown;
        Whole depthA = _mm_set_epi64x(i64(firstDepth + depthRight), i64(firstDepth));
        Whole depthB = _mm_add_epi64(depthA, _mm_set1_epi64x(i64(depthRight * 2)));
        Whole* target = reinterpret_cast<Whole*>(&tile.colour[row * tileWidth + column]);
        Whole* targetDepth = reinterpret_cast<Whole*>(&tile.depth[row * tileWidth + column]);
        for (; column < right; column += 4, target++, targetDepth++) {
            const Whole columns = _mm_add_epi32(_mm_set1_epi32(column), lanes);
            Whole drawn = _mm_and_si128(_mm_cmpgt_epi32(columns, _mm_set1_epi32(left - 1)),
                                        _mm_cmpgt_epi32(_mm_set1_epi32(right), columns));
            Whole depth = _mm_setzero_si128();
            if constexpr (depths) {
                depth = limitedDepth(paint, wholeDepths(depthA, depthB));
                depthA = _mm_add_epi64(depthA, depthStep);
                depthB = _mm_add_epi64(depthB, depthStep);
                drawn = _mm_and_si128(drawn, nearer(paint, depth, *targetDepth));
            }
            const Whole stored = *target;
            if (tests && paint.destinationTest) {
                const Whole flip = _mm_set1_epi32(i32(paint.destinationFlip));
                drawn = _mm_and_si128(drawn, _mm_srai_epi32(_mm_xor_si128(stored, flip), 31));
            }
            if (_mm_movemask_epi8(drawn) == 0)
                continue;

            const Real distance =
                _mm_cvtepi32_ps(_mm_add_epi32(columns, _mm_set1_epi32(tile.x))) - _mm_set1_ps(values.x0);
            Colours colour = oneColour ? firstColour : colourAt(colourStart, values.colourRight, distance);
            if constexpr (texturing != Texturing::None) {
                const Colours taken = texel<texturing>(paint, sampler, values.perspective, s.at(distance),
                                                       t.at(distance), q.at(distance));
                colour = {textured(paint, taken.first, colour.first),
                          textured(paint, taken.second, colour.second)};
            }
            if (paint.fogged)
                colour = fogged(colour, fog.at(distance), fogColour);

            const Whole source = _mm_packus_epi16(colour.first, colour.second);
            Whole mask = _mm_and_si128(drawn, written), depthMask = drawn;
            if (tests && paint.alphaTest) {
                const Whole passed = alphaPasses(paint, source);
                mask = _mm_and_si128(mask, _mm_or_si128(passed, _mm_set1_epi32(i32(paint.failColour))));
                depthMask = _mm_and_si128(drawn, _mm_or_si128(passed, when(paint.failDepth)));
            }
            const Whole result =
                blending == Blending::None ? source : blended<blending>(paint, colour, source, stored);
            *target = select(mask, result, stored);
            if (depths && paint.depthWrite)
                *targetDepth = select(depthMask, depth, *targetDepth);
        }
    }
}

// Sets a run of pixels, whole groups of four but for the ends.
void fill(u32* row, i32 left, i32 right, u32 value) {
    const Whole four = _mm_set1_epi32(i32(value));
    while (left < right && left % 4 != 0)
        row[left++] = value;
    for (; left + 4 <= right; left += 4)
        _mm_store_si128(reinterpret_cast<Whole*>(row + left), four);
    while (left < right)
        row[left++] = value;
}

// Clears and plain rectangles: one colour and one depth, nothing compared, mixed or kept.
void fillRows(const Paint& paint, const Values& values, const Rows& rows, Tile& tile) {
    if (values.depthRight != 0 || values.depthDown != 0)
        return drawRows<Texturing::None, false, true, Blending::None>(paint, values, rows, tile);
    const Whole channels = _mm_packs_epi32(_mm_cvttps_epi32(values.colour), _mm_setzero_si128());
    const u32 colour = u32(_mm_cvtsi128_si32(_mm_packus_epi16(channels, channels)));
    const u32 depth = std::min(u32(values.depth >> 32), paint.depthLimit);
    for (i32 row = rows.top; row < rows.bottom; row++) {
        const auto [left, right] = rows.run[row];
        fill(tile.colour + row * tileWidth, left, right, colour);
        if (paint.depthWrite)
            fill(tile.depth + row * tileWidth, left, right, depth);
    }
}

bool isFlatAndAligned(const Values& values, const Rows& rows) {
    const Real still = _mm_setzero_ps();
    i32 ends = 0;
    for (i32 row = rows.top; row < rows.bottom; row++)
        ends |= rows.run[row].left | rows.run[row].right;
    return ends % 4 == 0 && values.depthRight == 0 && values.depthDown == 0 &&
           !_mm_movemask_ps(
               _mm_or_ps(_mm_cmpneq_ps(values.colourRight, still), _mm_cmpneq_ps(values.colourDown, still)));
}

// Passes over the whole picture, such as planes of fog: one colour at one depth, which isn't written. Most
// pixels fail a test, so little else is done for them.
template <Blending blending>
[[gnu::flatten]] void veilRows(const Paint& paint, const Values& values, const Rows& rows, Tile& tile) {
    if (!isFlatAndAligned(values, rows))
        return drawRows<Texturing::None, true, true, blending>(paint, values, rows, tile);
    const Colours colour = colourAt(values.colour, _mm_setzero_ps(), _mm_setzero_ps());
    const Whole source = _mm_packus_epi16(colour.first, colour.second);
    const Whole written = _mm_set1_epi32(i32(~paint.keep));
    const Whole flip = _mm_set1_epi32(i32(paint.destinationFlip)), anyAlpha = when(!paint.destinationTest);
    // Stored depths up to this one pass.
    const u32 depth = std::min(u32(values.depth >> 32), paint.depthLimit);
    if (paint.depthTest == Paint::Depth::Greater && depth == 0)
        return;
    const Whole nearest = _mm_set1_epi32(
        paint.depthTest == Paint::Depth::None ? -1 : i32(depth - (paint.depthTest == Paint::Depth::Greater)));

    for (i32 row = rows.top; row < rows.bottom; row++) {
        Whole* const pixels = reinterpret_cast<Whole*>(&tile.colour[row * tileWidth]);
        const Whole* const depths = reinterpret_cast<const Whole*>(&tile.depth[row * tileWidth]);
        for (i32 i = rows.run[row].left / 4, end = rows.run[row].right / 4; i < end; i++) {
            const Whole stored = pixels[i];
            const Whole passes = _mm_andnot_si128(greater(depths[i], nearest),
                                                  _mm_or_si128(_mm_xor_si128(stored, flip), anyAlpha));
            if (_mm_movemask_ps(_mm_castsi128_ps(passes)) == 0)
                continue;
            const Whole result =
                blending == Blending::None ? source : blended<blending>(paint, colour, source, stored);
            pixels[i] = select(_mm_and_si128(_mm_srai_epi32(passes, 31), written), result, stored);
        }
    }
}

constexpr SpanRoutine veilRoutines[] = {veilRows<Blending::None>, veilRows<Blending::Mix>,
                                        veilRows<Blending::Any>};

template <size_t number>
constexpr SpanRoutine routine =
    drawRows<Texturing(number / 12), number / 6 % 2 != 0, number / 3 % 2 != 0, Blending(number % 3)>;

template <size_t... numbers>
constexpr auto listRoutines(std::index_sequence<numbers...>) {
    return std::array{routine<numbers>...};
}
constexpr auto routines = listRoutines(std::make_index_sequence<48>());

}  // namespace

bool onlyGeneral = false;

SpanRoutine fastestRoutine(const Paint& paint) {
    if (onlyGeneral)
        return drawGeneral;
    Texturing texturing = Texturing::None;
    if (paint.textured) {
        const bool levelsMatter = paint.levels != Paint::Levels::First;
        if (paint.magnifyLinear != paint.minifyLinear || (levelsMatter && !paint.minifyLinear))
            return drawGeneral;
        texturing = levelsMatter          ? Texturing::Levels
                    : paint.magnifyLinear ? Texturing::Linear
                                          : Texturing::Nearest;
    }
    const bool tests = paint.alphaTest || paint.destinationTest;
    if (!paint.textured && !paint.gouraud && !paint.fogged && !tests && !paint.blend && paint.keep == 0 &&
        paint.depthTest == Paint::Depth::None)
        return fillRows;
    const bool mixes = paint.a == Paint::Source && paint.b == Paint::Destination &&
                       paint.c == Paint::SourceAlpha && paint.d == Paint::Destination && paint.clampColour;
    const Blending blending = !paint.blend ? Blending::None : mixes ? Blending::Mix : Blending::Any;
    if (!paint.textured && !paint.fogged && !paint.alphaTest && !paint.depthWrite)
        return veilRoutines[size_t(blending)];
    return routines[size_t(texturing) * 12 + tests * 6 + paint.usesDepth() * 3 + size_t(blending)];
}

}  // namespace platform::raster
