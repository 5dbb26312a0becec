#include "platform/gfx/gs_texture.h"

#include <algorithm>
#include <atomic>

#include "platform/gfx/colour_table.h"
#include "platform/gfx/contents_hash.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gfx/texture_decoder.h"
#include "platform/gfx/texture_store.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "platform/testing.h"

namespace platform::gs {
namespace {

TextureStore store;
constinit u32 decodedTextures = 0;

struct Level {
    u32 block, width64;
    u32 width, height;
};

// The picture that the texture registers name.
struct Picture {
    const PageLayout* layout;
    u32 levels = 1;
    Level level[7];
    u64 texa;

    Buffer buffer(u32 number) const { return {*layout, level[number].block, level[number].width64}; }
};

Picture pictureOf(const DrawState& state, const PageLayout* layout) {
    const Context& c = state.context;
    Picture picture = {layout, usedLevels(c.tex1), {}, state.texa};
    const auto [width, height] = textureSize(c.tex0);
    picture.level[0] = {Tex0::block.of(c.tex0), Tex0::width64.of(c.tex0), width, height};
    for (u32 i = 1; i < picture.levels; i++) {
        const u64 places = i <= 3 ? c.miptbp1 : c.miptbp2;
        const u32 number = (i - 1) % 3;
        picture.level[i] = {MipTbp::block(number).of(places), MipTbp::width64(number).of(places),
                            std::max(width >> i, 1u), std::max(height >> i, 1u)};
    }
    return picture;
}

TexelRectangle whole(const Level& level) { return {0, 0, level.width - 1, level.height - 1}; }

// The whole pages that hold a part of level 0.
TexelRectangle pagesAround(const Picture& picture, const TexelRectangle& part) {
    const u32 right = (1u << picture.layout->pageX) - 1, bottom = (1u << picture.layout->pageY) - 1;
    return {part.x0 & ~right, part.y0 & ~bottom, std::min(part.x1 | right, picture.level[0].width - 1),
            std::min(part.y1 | bottom, picture.level[0].height - 1)};
}

struct Blocks {
    u32 first, count;
};

Blocks blocksOf(const Picture& picture, const TexelRectangle& part) {
    const u32 before = picture.buffer(0).blocksTo(part.x0, part.y0) - 1;
    u32 first = picture.level[0].block + before / pageBlocks * pageBlocks;
    u32 end = picture.level[0].block + picture.buffer(0).blocksTo(part.x1, part.y1);
    for (u32 i = 1; i < picture.levels; i++) {
        const Level& level = picture.level[i];
        first = std::min(first, level.block);
        end = std::max(end, level.block + picture.buffer(i).blocksTo(level.width - 1, level.height - 1));
    }
    return {first, end - first};
}

struct Contents {
    u64 hash = 0;
    bool drawn = false;  // some of it, so it may well change in every frame
};

void add(Contents& contents, const Buffer& buffer, const TexelRectangle& part) {
    const PageLayout& layout = buffer.layout;
    contents.hash = mix(contents.hash, u64(part.x0) << 32 | part.y0);
    contents.hash = mix(contents.hash, u64(part.x1) << 32 | part.y1);
    if ((part.x1 + 1) >> layout.blockX && (part.y1 + 1) >> layout.blockY) {
        u64 sum = 0, any = 0, key = contents.hash;
        forBlocks(buffer, part.x0, part.y0, part.x1, part.y1, [&](u32 block) {
            const u64 next = stamp(block);
            sum += mix(key += 0x9E3779B97F4A7C15, next);
            any |= next;
        });
        contents.hash = mix(contents.hash, sum);
        contents.drawn |= isDrawn(any);
        return;
    }
    // Less than a block: other pictures use the rest of it, so only the pixels count.
    writeUploads(buffer.base / blockPlaces, buffer.blocksTo(part.x1, part.y1));
    for (u32 y = part.y0; y <= part.y1; y++) {
        const PixelRow row(buffer, memory(), y);
        for (u32 x = part.x0; x <= part.x1; x++)
            contents.hash = mix(contents.hash, row[x]);
    }
}

Contents contentsOf(const Picture& picture, const TexelRectangle& part) {
    Contents contents;
    add(contents, picture.buffer(0), part);
    for (u32 i = 1; i < picture.levels; i++)
        add(contents, picture.buffer(i), whole(picture.level[i]));
    return contents;
}

// A hash of what else decides the texels: the format, the levels and the colours.
u64 coloursOf(const Picture& picture) {
    const u32 used = picture.layout->used;
    const u64 kind = mix(picture.layout->format, picture.levels);
    if (used > 8)
        return used == 32 ? kind : mix(kind, picture.texa);
    const ColourTable& table = colourTable();
    return mix(kind, contentsHash(table.entry, 4u << used) ^ (table.halfwords ? mix(1, picture.texa) : 0));
}

// Uploaded pictures are decoded once, as a whole. Of large pictures that were drawn, such as the frame, only
// the pages around the texels that are reached are decoded.
TexelRectangle partToDecode(const Picture& picture, const TexelRectangle& reached) {
    const TexelRectangle all = whole(picture.level[0]);
    if ((all.x1 < 256 && all.y1 < 256) || picture.levels > 1)
        return all;
    const TexelRectangle part = pagesAround(picture, reached);
    const Blocks blocks = blocksOf(picture, part);
    raster::beforeChange(blocks.first, blocks.count);
    bool drawn = false;
    forBlocks(picture.buffer(0), part.x0, part.y0, part.x1, part.y1,
              [&](u32 block) { drawn |= isDrawn(stamp(block)); });
    return drawn ? part : all;
}

// The decoding of one level into a copy, a slice of rows at a time. All threads may take slices.
struct Decoding {
    static constexpr u32 sliceRows = 16, maxWidth = 1024;
    static constexpr u32 worthSharing = 128 * 64;  // texels

    const Picture* picture = nullptr;
    u32 level = 0;
    TexelRectangle part{};
    TexelPair* to = nullptr;
    std::atomic<u32> nextRow = 0;

    void takeSlices() {
        const Buffer buffer = picture->buffer(level);
        const u32 width = part.x1 - part.x0 + 1, height = part.y1 - part.y0 + 1;
        u32 texels[(sliceRows + 1) * maxWidth];
        for (u32 top; (top = nextRow.fetch_add(sliceRows)) < height;) {
            const u32 rows = std::min(sliceRows, height - top), below = (top + rows) % height;
            decodeTexels(buffer, picture->texa, part.x0, part.y0 + top, width, rows, texels, width);
            decodeTexels(buffer, picture->texa, part.x0, part.y0 + below, width, 1, texels + rows * width,
                         width);
            TexelPairs::pair(texels, width, rows, to + TexelPairs::sizeFor(width, top));
        }
    }
};
constinit Decoding decoding;

// Returns the end of what it wrote.
TexelPair* decodeLevel(const Picture& picture, u32 level, const TexelRectangle& part, TexelPair* to) {
    decoding.picture = &picture;
    decoding.level = level;
    decoding.part = part;
    decoding.to = to;
    decoding.nextRow = 0;
    const u32 width = part.x1 - part.x0 + 1, height = part.y1 - part.y0 + 1;
    if (width * height >= Decoding::worthSharing)
        raster::share([] { decoding.takeSlices(); });
    else
        decoding.takeSlices();
    return to + TexelPairs::sizeFor(width, height);
}

bool decode(const Picture& picture, const TexelRectangle& part, TextureStore::Copy& copy) {
    size_t pairs = TexelPairs::sizeFor(part.x1 - part.x0 + 1, part.y1 - part.y0 + 1);
    for (u32 i = 1; i < picture.levels; i++)
        pairs += TexelPairs::sizeFor(picture.level[i].width, picture.level[i].height);
    if (!store.resize(copy, pairs))
        return false;

    TexelPair* to = copy.texels.data();
    for (u32 i = 0; i < picture.levels; i++) {
        const TexelRectangle from = i == 0 ? part : whole(picture.level[i]);
        const u32 stride = from.x1 - from.x0 + 2;
        copy.texture.level[i] = {to - (size_t(from.y0) * stride + from.x0), stride};
        to = decodeLevel(picture, i, from, to);
    }
    const Variety variety = TexelPairs::simplify(copy.texels);
    for (u32 i = 0; i < picture.levels; i++)
        copy.texture.level[i].variety = variety;
    copy.texture.levels = picture.levels;
    copy.texture.decoded = part;
    decodedTextures++;
    return true;
}

// What the last texture was acquired for. Most changes of the drawing state leave it as it is.
struct Last {
    u64 tex0, miptbp1, miptbp2, texa;
    u32 levels, tableNumber;
    u64 changes;
    bool operator==(const Last&) const = default;
};
constinit Last last = {};
constinit TextureStore::Copy* lastCopy = nullptr;

Last requestOf(const DrawState& state) {
    const Context& c = state.context;
    const u64 tex0 = c.tex0 & Tex0::picture.mask();
    return {tex0, c.miptbp1, c.miptbp2, state.texa, usedLevels(c.tex1), colourTable().number, changes()};
}

bool contains(const TexelRectangle& outer, const TexelRectangle& inner) {
    return inner.x0 >= outer.x0 && inner.y0 >= outer.y0 && inner.x1 <= outer.x1 && inner.y1 <= outer.y1;
}

}  // namespace

TextureSize textureSize(u64 tex0) {
    return {1u << std::min(Tex0::width.of(tex0), 10u), 1u << std::min(Tex0::height.of(tex0), 10u)};
}

u32 usedLevels(u64 tex1) {
    const bool mipmapped = Tex1::minFilter.of(tex1) >= 2;
    const bool alwaysMagnified = Tex1::fixedLevel.of(tex1) && levelBias(tex1) <= 0;
    return mipmapped && !alwaysMagnified ? std::min(Tex1::maxLevel.of(tex1), 6u) + 1 : 1;
}

const DecodedTexture* acquireTexture(const DrawState& state, const TexelRectangle& reached) {
    if (lastCopy && requestOf(state) == last && contains(lastCopy->texture.decoded, reached)) {
        raster::beforeChange(lastCopy->texture.firstBlock, lastCopy->texture.blocks);
        if (changes() == last.changes) {
            store.hold(*lastCopy);
            return &lastCopy->texture;
        }
    }

    const PageLayout* const layout = pageLayout(Tex0::format.of(state.context.tex0));
    if (!layout)
        return nullptr;
    const Picture picture = pictureOf(state, layout);
    const TexelRectangle part = partToDecode(picture, reached);
    const Blocks blocks = blocksOf(picture, part);
    raster::beforeChange(blocks.first, blocks.count);

    last = requestOf(state);
    lastCopy = nullptr;
    const u64 colours = coloursOf(picture);
    Contents contents = contentsOf(picture, part);
    contents.hash = mix(contents.hash, colours);
    // A picture that is drawn again and again reuses its copy.
    const u64 place =
        mix(mix(last.tex0, u64(part.x0) << 32 | part.y0), mix(colours, u64(part.x1) << 32 | part.y1));
    TextureStore::Copy& copy = store.take(contents.drawn ? place : contents.hash, contents.hash);
    if (copy.texture.contents != contents.hash) {
        writeUploads(blocks.first, blocks.count);
        if (!decode(picture, part, copy))
            return nullptr;
        copy.texture.contents = contents.hash;
    }
    copy.texture.firstBlock = blocks.first;
    copy.texture.blocks = blocks.count;
    lastCopy = &copy;
    return &copy.texture;
}

void releaseTextures() { store.release(); }

}  // namespace platform::gs

namespace platform::testing {

TextureCounts textureCounts() {
    graphics::finishDrawing();
    return {gs::decodedTextures, gs::store.bytes()};
}

}  // namespace platform::testing
