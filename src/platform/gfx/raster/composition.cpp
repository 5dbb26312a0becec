#include "platform/gfx/raster/composition.h"

#include <algorithm>
#include <array>
#include <bit>
#include <iterator>

#include "platform/gfx/contents_hash.h"
#include "platform/gfx/gs_layout.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gs_values.h"

namespace platform::raster {
namespace {

// A hash of what the paint of a sprite without depth reads of one corner.
u64 cornerHash(const Paint& paint, const gs::Vertex& v) {
    const auto bits = [](f32 value) { return u64(std::bit_cast<u32>(value)); };
    const u64 placeAndColour = v.x | u64(v.y) << 16 | u64(v.r | v.g << 8 | v.b << 16 | u32(v.a) << 24) << 32;
    const u64 texel = paint.texelCoordinates ? v.u | u64(v.v) << 16 : bits(v.s) | bits(v.t) << 32;
    return gs::mix(gs::mix(placeAndColour, texel), bits(v.q) | u64(paint.fogged ? v.fog : 0) << 32);
}

// Leaves out the places of texture and target, which change from frame to frame.
u64 stateHash(const gs::DrawState& state) {
    using gs::Tex0;
    const gs::Context& c = state.context;
    constexpr u64 sampling =
        Tex0::width.mask() | Tex0::height.mask() | Tex0::hasAlpha.mask() | Tex0::function.mask();
    u64 sum = state.prim;
    for (const u64 value : {c.tex0 & sampling, c.tex1, c.clamp, c.xyoffset, c.scissor, c.alpha, c.test,
                            c.frame & gs::Frame::keep.mask(), state.fogcol, state.colclamp})
        sum = gs::mix(sum, value);
    return sum;
}

}  // namespace

bool Composition::startsWith(const Target& target, const Paint& paint, const Box& box) {
    const auto isSide = [](i32 pixels) { return pixels <= maxSide && std::has_single_bit(u32(pixels)); };
    const bool fillsTarget = box.left == 0 && box.top == 0 && box.right == paint.scissor.right &&
                             box.bottom == paint.scissor.bottom && isSide(box.right) && isSide(box.bottom);
    const bool replaces = !paint.blend && paint.keep == 0 && !paint.alphaTest && !paint.destinationTest;
    return fillsTarget && replaces && !paint.usesDepth() && target.format == gs::CT32 &&
           target.width64 == gs::bufferWidth64(gs::CT32, u32(box.right)) &&
           target.page * gs::pageBlocks + blocksOf(target, paint) <= gs::memoryBlocks;
}

u32 Composition::blocksOf(const Target& target, const Paint& paint) {
    return target.width64 * u32((paint.scissor.bottom + tileHeight - 1) / tileHeight) * gs::pageBlocks;
}

bool Composition::isSameArea(const Target& next, const Paint& paint) const {
    return layerCount > 0 && next.page == target.page && next.width64 == target.width64 &&
           next.format == target.format && paint.scissor.right == width && paint.scissor.bottom == height;
}

void Composition::start(const Target& next, const Paint& paint) {
    if (!isSameArea(next, paint))
        store();
    target = next;
    width = paint.scissor.right;
    height = paint.scissor.bottom;
    blocks = blocksOf(next, paint);
    layerCount = 0;
    hash = 0;
}

bool Composition::goesOnWith(const Target& next, const Paint& paint) const {
    return isSameArea(next, paint) && !paint.usesDepth() && layerCount < maxLayers;
}

void Composition::add(const gs::DrawState& state, const Paint& paint, u64 texture,
                      const gs::Vertex* corners) {
    layers[layerCount++] = {paint, {corners[0], corners[1]}};
    for (const u64 value :
         {stateHash(state), texture, cornerHash(paint, corners[0]), cornerHash(paint, corners[1])})
        hash = gs::mix(hash, value);
}

bool Composition::covers(u32 firstBlock, u32 count) const {
    if (layerCount == 0)
        return false;
    const u32 own = target.page * gs::pageBlocks;  // the other blocks may wrap around the end of memory
    return (own - firstBlock) % gs::memoryBlocks < count || (firstBlock - own) % gs::memoryBlocks < blocks;
}

// Calls visit(colour, x, y) for each pixel of the picture that is in the tile.
template <class F>
void Composition::forPixels(const Tile& tile, F&& visit) const {
    static constexpr auto columns = [] {
        std::array<u16, tileWidth> places;
        for (u32 x = 0; x < tileWidth; x++)
            places[x] = u16(Tile::place(x, 0));
        return places;
    }();
    for (i32 y = 0; y < std::min(tileHeight, height - tile.y); y++) {
        u32* const row = tile.colour + Tile::place(0, u32(y));
        for (i32 x = 0, end = std::min(tileWidth, width - tile.x); x < end; x++)
            visit(row[columns[size_t(x)]], u32(tile.x + x), u32(tile.y + y));
    }
}

void Composition::drawLayers(Tile& tile) const {
    for (const Layer& layer : std::span(layers, layerCount)) {
        const Shape sprite = {layer.corners, Primitive::Sprite};
        painterFor(layer.paint)(layer.paint, {&sprite, 1}, tile);
    }
}

Composition::Result* Composition::findResult() {
    const u64* const found = std::ranges::find(resultHashes, hash);
    return found == std::end(resultHashes) ? nullptr : &results[found - resultHashes];
}

// Replaces the least recently used result. Null when all are in use.
Composition::Result* Composition::makeResult() {
    Result& result = *std::ranges::min_element(results, {}, &Result::period);
    if (result.period > period)
        return nullptr;
    resultHashes[&result - results] = hash;
    u32 texels[maxSide * (maxSide + 1)];
    for (i32 top = 0; top < height; top += tileHeight) {
        for (i32 left = 0; left < width; left += tileWidth) {
            Tile tile(left, top);
            drawLayers(tile);
            forPixels(tile, [&, stride = u32(width)](u32 colour, u32 x, u32 y) {
                texels[y * stride + x] = colour;
            });
        }
    }
    std::copy_n(texels, width, texels + width * height);
    gs::TexelPairs::pair(texels, u32(width), u32(height), result.pairs);
    result.texture = {.level = {{result.pairs, u32(width + 1)}},
                      .levels = 1,
                      .decoded = {0, 0, u32(width - 1), u32(height - 1)},
                      .contents = hash};
    return &result;
}

const gs::DecodedTexture* Composition::asTexture(const gs::DrawState& state) {
    const u32 firstBlock = target.page * gs::pageBlocks;
    const u64 own = gs::tex0(firstBlock, target.width64, gs::CT32, gs::sizeLog2(u32(width)),
                             gs::sizeLog2(u32(height)), 0);
    if (layerCount == 0 || ((own ^ state.context.tex0) & gs::Tex0::picture.mask()) ||
        gs::usedLevels(state.context.tex1) > 1)
        return nullptr;
    Result* result = findResult();
    if (!result && !(result = makeResult()))
        return nullptr;
    result->period = period + 1;
    result->texture.firstBlock = firstBlock;
    result->texture.blocks = blocks;
    return &result->texture;
}

void Composition::store() {
    if (layerCount == 0)
        return;
    gs::writeUploads(target.page * gs::pageBlocks, blocks);
    for (i32 top = 0; top < height; top += tileHeight) {
        for (i32 left = 0; left < width; left += tileWidth) {
            Tile tile(target, left, top, false);
            drawLayers(tile);
            tile.store(false);
        }
    }
    gs::stampDrawn(target.page * gs::pageBlocks, blocks);
    layerCount = 0;
}

}  // namespace platform::raster
