#pragma once

#include "platform/gfx/raster/cells/coverage.h"
#include "platform/gfx/raster/cells/output.h"
#include "platform/gfx/raster/cells/sampling.h"

// The painter of cells, written once for vectors of any width. sse2.cpp, avx2.cpp and avx512.cpp each compile
// it with their own.
namespace platform::raster {
namespace {

[[gnu::noinline]] void drawQueued(const Paint& paint, CellQueue& queue, Tile& tile) {
    const Sampler sample = samplerFor(paint);
    const Writer write = writerFor(paint);
    Colours texels[CellQueue::round];
    for (u32 first = 0; first < queue.count; first += CellQueue::round) {
        const std::span<const Cell> cells(queue.cells + first,
                                          std::min(queue.count - first, CellQueue::round));
        if (paint.textured)
            sample(paint, cells, texels);
        write(paint, cells, paint.textured ? texels : nullptr, queue.depths + first, tile);
    }
    queue.count = queue.sourceCount = 0;
}

template <Paint::Depth test>
[[gnu::flatten]] void paintCells(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    CellQueue queue;
    Coverage<test> coverage(paint, tile, queue);
    // The test of the destination has to see the colours of all primitives before.
    const u32 enough = paint.destinationTest ? 1 : CellQueue::round;
    for (const Shape& shape : shapes) {
        if (shape.primitive == Primitive::Triangle) {
            coverage.addTriangle(shape);
        } else if (shape.primitive == Primitive::Sprite) {
            coverage.addSprite(shape);
        } else {
            drawQueued(paint, queue, tile);
            paintPixels(paint, {&shape, 1}, tile);
        }
        if (queue.count >= enough)
            drawQueued(paint, queue, tile);
    }
    drawQueued(paint, queue, tile);
}

void paintCells(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    using enum Paint::Depth;
    static constexpr Painter byTest[] = {paintCells<None>, paintCells<GreaterEqual>, paintCells<Greater>};
    byTest[int(paint.depthTest)](paint, shapes, tile);
}

}  // namespace
}  // namespace platform::raster
