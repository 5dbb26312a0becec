#pragma once

#include "platform/gfx/raster/cells/coverage.h"
#include "platform/gfx/raster/cells/output.h"

// The painter of cells, written once for vectors of any width. sse2.cpp, avx2.cpp and avx512.cpp each compile
// it with their own.
namespace platform::raster {
namespace {

[[gnu::noinline]] void drawQueued(const Paint& paint, CellQueue& queue, Tile& tile) {
    const Sampler findTexels = samplerFor(paint);
    const Writer write = writerFor(paint, queue.sources);
    Sample samples[CellQueue::round];
    for (u32 first = 0; first < queue.count; first += CellQueue::round) {
        const std::span<const Cell> cells(queue.cells + first,
                                          std::min(queue.count - first, CellQueue::round));
        if (paint.textured)
            findTexels(paint, queue.sources, cells, samples);
        write(paint, queue.sources, cells, paint.textured ? samples : nullptr, queue.depths + first, tile);
    }
    queue.count = 0;
}

inline Box inTile(const Box& box, const Tile& tile) {
    return {std::max(box.left - tile.x, 0), std::max(box.top - tile.y, 0),
            std::min(box.right - tile.x, tileWidth), std::min(box.bottom - tile.y, tileHeight)};
}

template <Paint::Depth test, DepthWrite write>
[[gnu::flatten, gnu::noinline]] void paintTriangles(const Paint& paint, std::span<const Shape> shapes,
                                                    Tile& tile) {
    const Box scissor = inTile(paint.scissor, tile);
    const Triangles triangles(paint, shapes, tile, scissor);
    const Coverage<test, write> coverage(paint, tile, scissor);
    // The test of the destination must see the colours of all earlier triangles.
    const u32 enough = paint.destinationTest ? 1 : CellQueue::enough;
    CellQueue queue;
    bool hasValues = false;
    for (u32 rest = triangles.present; rest;) {
        do {
            const u32 i = u32(std::countr_zero(rest));
            const Box box = {triangles.left[i], triangles.top[i], triangles.right[i], triangles.bottom[i]};
            const TriangleOutline outline(triangles, i);
            if (triangles.hasOneDepth(i))
                coverage.queueCells(box, outline, LevelDepth{all(triangles.firstDepth(i))}, i, queue);
            else
                coverage.queueCells(box, outline, SlopedDepth(triangles.depth(i)), i, queue);
        } while ((rest &= rest - 1) && queue.count < enough);
        if (queue.count == 0)
            return;
        if (!std::exchange(hasValues, true))
            triangles.findValues(paint, queue.sources);
        drawQueued(paint, queue, tile);
    }
}

// For clears and for passes over the whole picture, such as planes of fog: one colour needs no queue.
template <Blending blending, class Outline, class Cover>
inline void fillBox(const Paint& paint, const Box& box, const Outline& outline, const Cover& coverage,
                    const gs::Vertex& corner, Tile& tile) {
    const Blender<blending> blender(paint);
    const Colours colour = Colours::of(all(colourWord(corner)));
    const Words written = all(~paint.keep), depth = coverage.limited(all(corner.z));
    u32* const colours = tile.colour;
    forCells(box, outline, [&](u32 number) {
        const CellPlace& place = cellPlaces[number];
        const Mask drawn = coverage.passing(place, maskOf(allLanes), depth);
        if (bitsOf(drawn))
            blender.draw(colour, drawn, written, wordsAt(colours, place.colour));
    });
}

template <Paint::Depth test, DepthWrite write, class Outline>
[[gnu::flatten, gnu::noinline]] void paintSprite(const Paint& paint, const Shape& sprite,
                                                 const Outline& outline, Tile& tile) {
    const Box box = inTile(bounds(paint, Primitive::Sprite, sprite.corners), tile);
    const Coverage<test, write> coverage(paint, tile, box);
    if (box.empty())
        return;
    if (write != DepthWrite::Late && !paint.textured && !paint.fogged && !paint.alphaTest) {
        if (blendingOf(paint) == Blending::Mix)
            return fillBox<Blending::Mix>(paint, box, outline, coverage, sprite[1], tile);
        return paint.blend ? fillBox<Blending::Any>(paint, box, outline, coverage, sprite[1], tile)
                           : fillBox<Blending::None>(paint, box, outline, coverage, sprite[1], tile);
    }
    CellQueue queue;
    coverage.queueCells(box, outline, LevelDepth{all(sprite[1].z)}, 0, queue);
    queue.sources.setFirst(valuesOf(paint, sprite), colourWord(sprite[1]), tile);
    drawQueued(paint, queue, tile);
}

// Planes of fog come together, one behind another, and in most cells all that was drawn is nearer than any of
// them.
template <Paint::Depth test, DepthWrite write>
void paintSprites(const Paint& paint, std::span<const Shape> sprites, Tile& tile) {
    if constexpr (test != Paint::Depth::None && write == DepthWrite::None) {
        if (sprites.size() > 1) {
            u32 nearest = 0;
            for (const Shape& sprite : sprites)
                nearest = std::max(nearest, sprite[1].z);
            const DeepOutline outline(DepthBuffer<test>(paint), all(std::min(nearest, paint.depthLimit)),
                                      tile);
            for (const Shape& sprite : sprites)
                paintSprite<test, write>(paint, sprite, outline, tile);
            return;
        }
    }
    for (const Shape& sprite : sprites)
        paintSprite<test, write>(paint, sprite, BoxOutline(), tile);
}

template <Paint::Depth test, DepthWrite write>
void paintCells(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    while (!shapes.empty()) {
        const Primitive primitive = shapes[0].primitive;
        const size_t most = primitive == Primitive::Triangle ? std::min<size_t>(shapes.size(), lanes)
                            : primitive == Primitive::Sprite ? shapes.size()
                                                             : 1;
        size_t count = 1;
        while (count < most && shapes[count].primitive == primitive)
            count++;
        if (primitive == Primitive::Triangle)
            paintTriangles<test, write>(paint, shapes.first(count), tile);
        else if (primitive == Primitive::Sprite)
            paintSprites<test, write>(paint, shapes.first(count), tile);
        else
            paintPixels(paint, shapes.first(1), tile);
        shapes = shapes.subspan(count);
    }
}

template <Paint::Depth test>
constexpr Painter byDepthWrite[] = {paintCells<test, DepthWrite::None>, paintCells<test, DepthWrite::Early>,
                                    paintCells<test, DepthWrite::Late>};

void paintCells(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    using enum Paint::Depth;
    static constexpr const Painter* byTest[] = {byDepthWrite<None>, byDepthWrite<GreaterEqual>,
                                                byDepthWrite<Greater>};
    byTest[int(paint.depthTest)][int(depthWriteOf(paint))](paint, shapes, tile);
}

}  // namespace
}  // namespace platform::raster
