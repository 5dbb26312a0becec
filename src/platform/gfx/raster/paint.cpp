#include "platform/gfx/raster/paint.h"

#include <algorithm>
#include <cmath>

#include "platform/gs_values.h"

namespace platform::raster {

using namespace gs;

namespace {

// Colour bits that a format doesn't hold.
u32 missingBits(u32 format) {
    if (format == CT24)
        return 0xFF000000;
    return format == CT32 ? 0 : 0x7F070707;
}

void translateScissor(const Context& context, Paint& paint) {
    paint.offsetX = i32(XyOffset::x.of(context.xyoffset));
    paint.offsetY = i32(XyOffset::y.of(context.xyoffset));
    paint.scissor = {
        i32(Scissor::x0.of(context.scissor)), i32(Scissor::y0.of(context.scissor)),
        i32(std::min(Scissor::x1.of(context.scissor) + 1, Frame::width64.of(context.frame) * 64)),
        i32(Scissor::y1.of(context.scissor)) + 1};
}

void translateAlphaTest(u64 test, Paint& paint) {
    enum { Never, Always, Less, LessEqual, Equal, GreaterEqual, Greater, NotEqual };
    const u32 method = Test::atst.of(test);
    if (!Test::ate.of(test) || method == Always)
        return;
    const i32 reference = i32(Test::aref.of(test));
    const u32 onFailure = Test::afail.of(test);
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

void translateBlending(const DrawState& state, Paint& paint) {
    const u64 alpha = state.context.alpha;
    const auto colour = [&](Field choice) { return Paint::Colour(std::min(choice.of(alpha), 2u)); };
    paint.a = colour(Alpha::a);
    paint.b = colour(Alpha::b);
    paint.c = Paint::Factor(std::min(Alpha::c.of(alpha), 2u));
    paint.d = colour(Alpha::d);
    paint.fixed = u8(Alpha::fix.of(alpha));
    if (paint.c == Paint::DestinationAlpha && Frame::format.of(state.context.frame) == CT24) {
        paint.c = Paint::Fixed;
        paint.fixed = 128;
    }
    paint.clampColour = state.colclamp & 1;
    paint.blend = Prim::blended.of(state.prim) && !paint.writesOnlyAlpha();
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

enum WrapMode { Repeat, ClampToEdge, ClampToRegion, RepeatRegion };

// Sets one axis of a level of this size; `there` are the texels that were decoded.
void setWrap(u64 clamp, u32 axis, i32 number, u32 size, Extent there, TextureLevels& levels) {
    const Extent region = {Clamp::min(axis).of(clamp) >> number, Clamp::max(axis).of(clamp) >> number};
    const u32 mode = Clamp::mode(axis).of(clamp);
    const u32 keep = mode == Repeat ? size - 1 : mode == RepeatRegion ? region.first : ~0u;
    const Extent limits = mode == ClampToRegion ? region : Extent{0, size - 1};
    const auto limited = [&](u32 at) { return std::min(std::max(at, there.first), there.last); };
    const bool goesRound = mode == Repeat && there.last == size - 1;  // from the last texel to the first

    const auto entry = [&](TextureLevels::Both* row) -> i16& { return axis ? row[number].v : row[number].u; };
    entry(levels.keep) = i16(keep << 4 | 15);
    entry(levels.set) = i16(mode == RepeatRegion ? region.last << 4 : 0);
    entry(levels.low) = i16(limited(limits.first) << 4);
    entry(levels.high) = i16(limited(limits.last) << 4 | (goesRound ? 15 : 0));
}

}  // namespace

bool isColourFormat(u32 format) {
    return format == CT32 || format == CT24 || format == CT16 || format == CT16S;
}

Target targetOf(const DrawState& state) {
    const Context& context = state.context;
    u32 depthFormat = Z32 | Zbuf::format.of(context.zbuf);
    if (depthFormat != Z24 && depthFormat != Z16 && depthFormat != Z16S)
        depthFormat = Z32;
    return {Frame::page.of(context.frame), Frame::width64.of(context.frame), Frame::format.of(context.frame),
            Zbuf::page.of(context.zbuf), depthFormat};
}

void translate(const DrawState& state, Paint& paint) {
    const Context& context = state.context;
    const Target target = targetOf(state);
    paint.keep = Frame::keep.of(context.frame) | missingBits(target.format);
    paint.gouraud = Prim::gouraud.of(state.prim);
    translateScissor(context, paint);

    paint.fogged = Prim::fogged.of(state.prim);
    for (int i = 0; i < 3; i++)
        paint.fogColour[i] = u8(state.fogcol >> 8 * i);

    const u64 test = context.test;
    paint.destinationTest = Test::date.of(test) && target.format != CT24;
    paint.destinationFlip = Test::datm.of(test) ? 0 : 0x80000000;
    paint.depthWrite = !Zbuf::masked.of(context.zbuf);
    paint.depthLimit = target.depthFormat == Z32 ? 0xFFFFFFFF : target.depthFormat == Z24 ? 0xFFFFFF : 0xFFFF;
    const u32 depthMethod = Test::zte.of(test) ? Test::ztst.of(test) : 1;
    paint.depthTest = depthMethod == 2   ? Paint::Depth::GreaterEqual
                      : depthMethod == 3 ? Paint::Depth::Greater
                                         : Paint::Depth::None;
    translateAlphaTest(test, paint);
    translateBlending(state, paint);
    paint.drawsNothing =
        depthMethod == 0 || (paint.keep == 0xFFFFFFFF && !paint.depthWrite) || paint.scissor.empty();
}

void setTexture(const DrawState& state, const DecodedTexture* texture, Paint& paint) {
    const u64 tex0 = state.context.tex0, tex1 = state.context.tex1, clamp = state.context.clamp;
    paint.textured = texture && texture->levels > 0;
    if (!paint.textured)
        return;
    paint.texelCoordinates = Prim::byUv.of(state.prim);
    paint.function = Paint::Function(Tex0::function.of(tex0));
    paint.textureAlpha = Tex0::hasAlpha.of(tex0);
    const auto [width, height] = textureSize(tex0);
    paint.width = f32(width * 16);
    paint.height = f32(height * 16);

    const u32 minify = Tex1::minFilter.of(tex1);
    paint.magnifyLinear = Tex1::magFilter.of(tex1);
    paint.minifyLinear = minify == 1 || minify >= 4;
    paint.lastLevel = i32(std::min(std::min(Tex1::maxLevel.of(tex1), 6u), texture->levels - 1));
    paint.levels = minify < 2 || paint.lastLevel == 0 ? Paint::Levels::First
                   : minify % 2 == 0                  ? Paint::Levels::Nearest
                                                      : Paint::Levels::Mixed;
    paint.levelScale = Tex1::fixedLevel.of(tex1) ? 0 : f32(16 << Tex1::steepness.of(tex1));
    paint.levelBias = f32(levelBias(tex1));
    if (paint.levelScale == 0 && paint.levelBias <= 0) {  // always magnified
        paint.minifyLinear = paint.magnifyLinear;
        paint.levels = Paint::Levels::First;
    }

    // The margin is for the rough logarithm.
    paint.nearQ = std::exp2(paint.levelBias / paint.levelScale + 0.02f);

    // Repeating coordinates may be far outside, but only their low bits matter.
    for (u32 axis = 0; axis < 2; axis++) {
        const u32 mode = Clamp::mode(axis).of(clamp);
        paint.fold[axis] = mode == Repeat || mode == RepeatRegion ? 0x3FFF : -1;
    }
    paint.repeatsRegion =
        Clamp::mode(0).of(clamp) == RepeatRegion || Clamp::mode(1).of(clamp) == RepeatRegion;

    if (paint.levels == Paint::Levels::First)
        paint.lastLevel = 0;
    paint.repeats = true;
    TextureLevels& levels = paint.level;
    levels.pairs = texture->level[0].pairs;
    levels.variety = texture->level[0].variety;
    levels.texel = texture->level[0].texel(texture->decoded.x0, texture->decoded.y0);
    for (i32 i = 0; i <= paint.lastLevel; i++) {
        levels.step[i] = {1, i16(texture->level[i].stride)};
        levels.first[i] = i32(texture->level[i].pairs - levels.pairs);
        levels.scale[i] = 1.0f / f32(1 << i);
        const u32 across = std::max(width >> i, 1u), down = std::max(height >> i, 1u);
        const TexelRectangle there = i == 0 ? texture->decoded : TexelRectangle{0, 0, across - 1, down - 1};
        setWrap(clamp, 0, i, across, {there.x0, there.x1}, levels);
        setWrap(clamp, 1, i, down, {there.y0, there.y1}, levels);
        paint.repeats &= levels.low[i] == TextureLevels::Both{0, 0} && levels.high[i] == levels.keep[i];
    }
}

}  // namespace platform::raster
