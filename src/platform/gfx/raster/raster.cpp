#include "platform/gfx/raster/raster.h"

#include <algorithm>
#include <bit>
#include <cstdio>

#include "platform/gfx/first_time.h"
#include "platform/gfx/gs_layout.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/raster/batch.h"
#include "platform/gfx/raster/composition.h"
#include "platform/gfx/raster/reach.h"
#include "platform/gfx/raster/strip.h"
#include "platform/gfx/raster/workers.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "platform/testing.h"

namespace platform::raster {
namespace {

// The state that the last primitive was drawn with.
struct Current {
    bool valid = false;  // false: the texture must be taken anew, since memory or the batch has changed
    u32 number = 0;
    Target target;
    Paint paint;
    i32 paintInBatch = -1;
    bool partlyDecoded = false;  // large textures are decoded only where primitives reach
    gs::TexelRectangle reached{};
    gs::DecodedTexture texture;
    bool readsTarget = false;  // primitives may draw where their own texture lies
};
constinit Current current;
bool texturesHeld = false;

constexpr u32 worthStarting = 2048;  // primitives, when the drawing threads have nothing else to do

// One batch is filled while the one before is drawn.
constinit Batch batches[2];
Batch* filled = &batches[0];
Batch* drawn = &batches[1];
bool drawnIsShared = false;

// Its sprites wait only while no batch draws to the same place.
constinit Composition composition;

bool drawTile() { return drawn->drawNextTile(); }

void completeDrawing() {
    if (drawn->isEmpty())
        return;
    if (drawnIsShared)
        finishWork();
    else
        while (drawTile()) {
        }
    drawn->clear();
}

[[gnu::noinline]] void startDrawing() {
    completeDrawing();
    std::swap(filled, drawn);
    current.paintInBatch = -1;
    drawnIsShared = drawn->isWorthSharing();
    if (!drawnIsShared)
        return;
    drawn->putFullestTilesFirst();
    startWork(drawTile);
}

void refuse(u32 format) {
    static FirstTime firstTime;
    if (firstTime(format))
        std::printf("GS: can't draw into a buffer of format 0x%02X\n", format);
}

// Whether meets(first block, blocks) holds for the colour buffer or, if `withDepth`, for the depth buffer.
template <class Meets>
bool anyBuffer(bool withDepth, const Meets& meets) {
    const auto holdsFor = [&](u32 format, u32 page) {
        const gs::Buffer buffer(*gs::pageLayout(format), page * gs::pageBlocks, current.target.width64);
        const Box& scissor = current.paint.scissor;
        return meets(page * gs::pageBlocks, buffer.blocksTo(u32(scissor.right - 1), u32(scissor.bottom - 1)));
    };
    return holdsFor(current.target.format, current.target.page) ||
           (withDepth && holdsFor(current.target.depthFormat, current.target.depthPage));
}

bool overlapsTarget(const gs::DecodedTexture& texture) {
    return anyBuffer(current.paint.depthWrite, [&](u32 first, u32 blocks) {
        return texture.firstBlock < first + blocks && first < texture.firstBlock + texture.blocks;
    });
}

bool batchesCover(u32 firstBlock, u32 blocks) {
    return filled->covers(firstBlock, blocks) || drawn->covers(firstBlock, blocks);
}

void takeTexture(const gs::DrawState& state) {
    const gs::DecodedTexture* texture = composition.asTexture(state);
    if (!texture)
        texture = gs::acquireTexture(state, current.reached);
    texturesHeld = true;  // only now: taking the texture may have drawn the previous batch
    setTexture(state, texture, current.paint);
    current.paintInBatch = -1;
    if (!texture)
        return;
    current.reached = texture->decoded;
    current.texture = *texture;
    current.readsTarget = overlapsTarget(*texture);
}

[[gnu::noinline]] void takeState(const gs::DrawState& state) {
    current.number = state.number;
    current.target = targetOf(state);
    current.paint = Paint();
    current.paintInBatch = -1;
    current.readsTarget = false;
    if (isColourFormat(current.target.format)) {
        translate(state, current.paint);
    } else {
        refuse(current.target.format);
        current.paint.drawsNothing = true;
    }
    if (!current.paint.drawsNothing) {
        if (gs::Prim::textured.of(state.prim)) {
            const auto [width, height] = gs::textureSize(state.context.tex0);
            current.partlyDecoded = width > 256 || height > 256;
            current.reached = {0, 0, width - 1, height - 1};
            if (current.partlyDecoded)
                current.reached = {1, 1, 0, 0};  // nothing yet
            else
                takeTexture(state);
        } else {
            current.partlyDecoded = false;
        }
    }
    current.valid = true;
}

void extendTexture(const gs::DrawState& state, Primitive primitive, const gs::Vertex* vertices) {
    const gs::TexelRectangle next = reachedTexels(state, primitive, vertices);
    gs::TexelRectangle& all = current.reached;
    const bool first = all.x0 > all.x1;
    if (!first && next.x0 >= all.x0 && next.y0 >= all.y0 && next.x1 <= all.x1 && next.y1 <= all.y1)
        return;
    all = first ? next
                : gs::TexelRectangle{std::min(all.x0, next.x0), std::min(all.y0, next.y0),
                                     std::max(all.x1, next.x1), std::max(all.y1, next.y1)};
    takeTexture(state);
    current.valid = true;
}

// False: the sprite is no part of a composition.
bool compose(const gs::DrawState& state, const gs::Vertex* corners, const Box& box) {
    const Target& target = current.target;
    const Paint& paint = current.paint;
    if (laneLimit == Lanes::One || current.partlyDecoded || current.readsTarget)
        return false;
    if (Composition::startsWith(target, paint, box)) {
        if (batchesCover(target.page * gs::pageBlocks, Composition::blocksOf(target, paint)))
            return false;
        composition.start(target, paint);
    } else if (!composition.goesOnWith(target, paint)) {
        return false;
    }
    composition.add(state, paint, paint.textured ? current.texture.contents : 0, corners);
    current.paintInBatch = -1;
    return true;
}

[[gnu::noinline]] void addPaint() {
    const bool usesDepth = current.paint.usesDepth();
    if (anyBuffer(usesDepth, [](u32 first, u32 blocks) { return composition.covers(first, blocks); }))
        composition.store();
    if (!filled->accepts(current.target, usesDepth))
        startDrawing();
    current.paintInBatch = i32(filled->addPaint(current.target, current.paint));
}

// The first `known` vertices are the last ones of the previous primitive.
void add(Primitive primitive, const gs::Vertex* vertices, u32 known, const Box& box) {
    while (current.paintInBatch < 0 || !filled->hasRoom()) {
        if (current.paintInBatch >= 0 || !filled->hasRoomForPaint())
            startDrawing();
        addPaint();
        known = 0;
    }
    filled->add(u32(current.paintInBatch), primitive, vertices, known, box);
}

void keepThreadsBusy() {
    if (filled->size() >= worthStarting && (!drawnIsShared || drawn->isDrawn()))
        startDrawing();
}

// False when it draws nothing.
bool useState(const gs::DrawState& state) {
    if (!current.valid || state.number != current.number)
        takeState(state);
    return !current.paint.drawsNothing;
}

}  // namespace

[[gnu::noinline]] void draw(const gs::DrawState& state, Primitive primitive, const gs::Vertex* vertices) {
    if (!useState(state))
        return;
    const Box box = bounds(current.paint, primitive, vertices);
    if (box.empty() || (primitive == Primitive::Sprite && compose(state, vertices, box)))
        return;
    if (current.partlyDecoded)
        extendTexture(state, primitive, vertices);
    add(primitive, vertices, 0, box);
    if (current.readsTarget && filled->covers(current.texture.firstBlock, current.texture.blocks))
        finish();  // the next primitive must see what this one has drawn
    else
        keepThreadsBusy();
}

// Everything is inlined here except the rare steps above, which are marked noinline.
[[gnu::flatten]] void drawStrip(const gs::DrawState& state, const gs::Vertex* vertices, u64 triangles) {
    if (triangles == 0 || !useState(state))
        return;
    if (current.partlyDecoded || current.readsTarget) {
        for (; triangles; triangles &= triangles - 1)
            draw(state, Primitive::Triangle, vertices + std::countr_zero(triangles));
        return;
    }
    const Strip strip(current.paint, vertices, triangles);
    i32 added = 0;
    for (u64 seen = strip.seen; seen; seen &= seen - 1) {
        const i32 first = std::countr_zero(seen);
        add(Primitive::Triangle, vertices + first, u32(std::max(added - first, 0)), strip.box(first));
        added = first + 3;
    }
    keepThreadsBusy();
}

void share(void (*work)()) {
    static void (*shared)();
    completeDrawing();
    shared = work;
    startWork([] {
        shared();
        return false;
    });
    finishWork();
}

void beforeChange(u32 firstBlock, u32 blocks) {
    current.valid = false;
    if (composition.covers(firstBlock, blocks))
        composition.store();
    if (batchesCover(firstBlock, blocks))
        finish();
}

void finish() {
    startDrawing();
    composition.store();
    completeDrawing();
    composition.release();
    if (texturesHeld)
        gs::releaseTextures();
    texturesHeld = false;
    current.valid = false;
    current.paintInBatch = -1;
}

void finishAll() {
    startDrawing();
    gs::writeUploads();  // safe here: no upload waits where tiles are being drawn
    finish();
}

}  // namespace platform::raster

std::vector<platform::u32> platform::testing::framePixels(u32 block, u32 width64, u32 format,
                                                          const PixelRectangle& part) {
    graphics::finishDrawing();
    std::vector<u32> pixels;
    const gs::PageLayout* const layout = gs::pageLayout(format);
    if (!layout)
        return pixels;
    const gs::Buffer buffer(*layout, block, width64);
    for (u32 y = part.y; y < part.y + part.height; y++) {
        const gs::PixelRow row(buffer, gs::memory(), y);
        for (u32 x = part.x; x < part.x + part.width; x++)
            pixels.push_back(row[x]);
    }
    return pixels;
}
