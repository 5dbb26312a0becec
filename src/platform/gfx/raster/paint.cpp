#include "platform/gfx/raster/paint.h"

#include <algorithm>

namespace platform::raster {
namespace {

using gs::field;

// Colour bits that a format doesn't hold.
u32 missingBits(u32 format) {
    if (format == gs::CT24)
        return 0xFF000000;
    return format == gs::CT32 ? 0 : 0x7F070707;
}

void translateScissor(const gs::Context& context, Paint& paint) {
    paint.offsetX = i32(field(context.xyoffset, 0, 16));
    paint.offsetY = i32(field(context.xyoffset, 32, 16));
    paint.scissor = {i32(field(context.scissor, 0, 11)), i32(field(context.scissor, 32, 11)),
                     std::min(i32(field(context.scissor, 16, 11)) + 1, i32(field(context.frame, 16, 6)) * 64),
                     i32(field(context.scissor, 48, 11)) + 1};
}

void translateAlphaTest(u64 test, Paint& paint) {
    enum { Never, Always, Less, LessEqual, Equal, GreaterEqual, Greater, NotEqual };
    const u32 method = field(test, 1, 3);
    if (!field(test, 0, 1) || method == Always)
        return;
    const i32 reference = i32(field(test, 4, 8));
    const u32 onFailure = field(test, 12, 2);
    paint.failColour = onFailure == 1 ? 0xFFFFFFFF : onFailure == 3 ? 0x00FFFFFF : 0;
    paint.failDepth = onFailure == 2;
    if (method == Never) {  // the same for all pixels
        paint.keep |= ~paint.failColour;
        paint.depthWrite = paint.depthWrite && paint.failDepth;
        return;
    }
    paint.alphaTest = true;
    paint.alphaHigh = 255;
    paint.alphaInverted = method == NotEqual;
    if (method == Less || method == LessEqual)
        paint.alphaHigh = method == Less ? reference - 1 : reference;
    else if (method == GreaterEqual || method == Greater)
        paint.alphaLow = method == Greater ? reference + 1 : reference;
    else
        paint.alphaLow = paint.alphaHigh = reference;
}

void translateBlending(const gs::DrawState& state, Paint& paint) {
    const u64 alpha = state.context.alpha;
    const auto colour = [&](u32 first) { return Paint::Colour(std::min(field(alpha, first, 2), 2u)); };
    paint.a = colour(0);
    paint.b = colour(2);
    paint.c = Paint::Factor(std::min(field(alpha, 4, 2), 2u));
    paint.d = colour(6);
    paint.fixed = u8(field(alpha, 32, 8));
    paint.clampColour = state.colclamp & 1;
    paint.blend = state.prim >> 6 & 1;
    if (paint.blend && paint.a == paint.b && paint.d != Paint::Zero) {  // nothing to mix
        paint.blend = false;
        if (paint.d == Paint::Destination)
            paint.keep |= 0x00FFFFFF;
    }
}

// Texels of one axis.
struct Extent {
    u32 first, last;
};

// One axis of CLAMP; the extents are those of the level and of its texels that are there.
void setWrap(u32 mode, u32 size, Extent region, Extent there, int lane, TextureLevel& level) {
    u32 keep = 0xFFFF, set = 0;
    Extent limits = {0, size - 1};
    switch (mode) {
        case 0:
            keep = size - 1;
            break;
        case 1:
            break;
        case 2:
            limits = region;
            break;
        default:
            keep = region.first, set = region.last;
    }
    const auto limited = [&](u32 at) { return i16(std::min(std::max(at, there.first), there.last)); };
    std::fill_n(level.keep + lane, 4, i16(keep));
    std::fill_n(level.set + lane, 4, i16(set));
    std::fill_n(level.low + lane, 4, limited(limits.first));
    std::fill_n(level.high + lane, 4, limited(limits.last));
}

}  // namespace

bool isColourFormat(u32 format) {
    return format == gs::CT32 || format == gs::CT24 || format == gs::CT16 || format == gs::CT16S;
}

Target targetOf(const gs::DrawState& state) {
    const gs::Context& context = state.context;
    u32 depthFormat = gs::Z32 | field(context.zbuf, 24, 4);
    if (depthFormat != gs::Z24 && depthFormat != gs::Z16 && depthFormat != gs::Z16S)
        depthFormat = gs::Z32;
    return {field(context.frame, 0, 9), field(context.frame, 16, 6), field(context.frame, 24, 6),
            field(context.zbuf, 0, 9), depthFormat};
}

void translate(const gs::DrawState& state, Paint& paint) {
    const gs::Context& context = state.context;
    const Target target = targetOf(state);
    paint.keep = u32(context.frame >> 32) | missingBits(target.format);
    paint.gouraud = state.prim >> 3 & 1;
    translateScissor(context, paint);

    paint.fogged = state.prim >> 5 & 1;
    for (int i = 0; i < 3; i++)
        paint.fogColour[i] = u8(state.fogcol >> 8 * i);

    const u64 test = context.test;
    paint.destinationTest = field(test, 14, 1) && target.format != gs::CT24;
    paint.destinationFlip = field(test, 15, 1) ? 0 : 0x80000000;
    paint.depthWrite = !field(context.zbuf, 32, 1);
    paint.depthLimit = target.depthFormat == gs::Z32   ? 0xFFFFFFFF
                       : target.depthFormat == gs::Z24 ? 0xFFFFFF
                                                       : 0xFFFF;
    const u32 depthMethod = field(test, 16, 1) ? field(test, 17, 2) : 1;
    paint.depthTest = depthMethod == 2   ? Paint::Depth::GreaterEqual
                      : depthMethod == 3 ? Paint::Depth::Greater
                                         : Paint::Depth::None;
    translateAlphaTest(test, paint);
    translateBlending(state, paint);
    paint.drawsNothing =
        depthMethod == 0 || (paint.keep == 0xFFFFFFFF && !paint.depthWrite) || paint.scissor.empty();
}

TextureSize textureSize(const gs::DrawState& state) {
    const u64 tex0 = state.context.tex0;
    return {1u << std::min(field(tex0, 26, 4), 10u), 1u << std::min(field(tex0, 30, 4), 10u)};
}

void setTexture(const gs::DrawState& state, const gs::DecodedTexture* texture, Paint& paint) {
    const u64 tex0 = state.context.tex0, tex1 = state.context.tex1, clamp = state.context.clamp;
    paint.textured = texture && texture->levels > 0;
    if (!paint.textured)
        return;
    paint.texelCoordinates = state.prim >> 8 & 1;
    paint.function = Paint::Function(field(tex0, 35, 2));
    paint.textureAlpha = field(tex0, 34, 1);
    const auto [width, height] = textureSize(state);
    paint.width = f32(width * 16);
    paint.height = f32(height * 16);

    const u32 minify = field(tex1, 6, 3);
    paint.magnifyLinear = field(tex1, 5, 1);
    paint.minifyLinear = minify == 1 || minify >= 4;
    paint.lastLevel = i32(std::min(std::min(field(tex1, 2, 3), 6u), texture->levels - 1));
    paint.levels = minify < 2 || paint.lastLevel == 0 ? Paint::Levels::First
                   : minify % 2 == 0                  ? Paint::Levels::Nearest
                                                      : Paint::Levels::Mixed;
    paint.levelScale = field(tex1, 0, 1) ? 0 : f32(16 << field(tex1, 19, 2));
    paint.levelBias = f32(i32(field(tex1, 32, 12) << 20) >> 20);
    if (paint.levelScale == 0 && paint.levelBias <= 0) {  // always magnified
        paint.minifyLinear = paint.magnifyLinear;
        paint.levels = Paint::Levels::First;
    }

    // Repeating coordinates may be far outside; what matters of them is in their low bits.
    for (int axis = 0; axis < 2; axis++) {
        const u32 mode = field(clamp, axis * 2, 2);
        paint.fold[axis] = mode == 0 || mode == 3 ? 0x3FFF : -1;
    }
    for (i32 i = 0; i <= paint.lastLevel; i++) {
        TextureLevel& level = paint.level[i];
        level.texels = texture->level[i].texels;
        level.stride = i32(texture->level[i].stride);
        level.scale = 1.0f / f32(1 << i);
        const u32 across = std::max(width >> i, 1u), down = std::max(height >> i, 1u);
        const auto region = [&](u32 first) {
            return Extent{field(clamp, first, 10) >> i, field(clamp, first + 10, 10) >> i};
        };
        const gs::TexelRectangle& part = texture->decoded;
        setWrap(field(clamp, 0, 2), across, region(4),
                i == 0 ? Extent{part.x0, part.x1} : Extent{0, across - 1}, 0, level);
        setWrap(field(clamp, 2, 2), down, region(24), i == 0 ? Extent{part.y0, part.y1} : Extent{0, down - 1},
                4, level);
    }
}

}  // namespace platform::raster
