#pragma once

#include "platform/gfx/raster/cells/cell.h"

// The first stage: finds the cells in which a primitive has pixels that aren't hidden, and queues them.
namespace platform::raster {
namespace {

// Four strips side by side: a bit for each row of cells, strip after strip.
constexpr u32 stripsOfGroup = 4;
using Group = u64;

// Of a box that counts from the tile's first pixel.
inline Group groupInBox(const Box& box, u32 firstStrip) {
    const u32 rows = (2u << u32(box.bottom - 1) / 2) - (1u << u32(box.top) / 2);
    const u32 count = std::min(u32(box.right - 1) / stripWidth + 1 - firstStrip, stripsOfGroup);
    return rows * (0x0001000100010001u >> cellRows * (stripsOfGroup - count));
}

// The edge functions of a triangle: a pixel of the tile is inside when none of the three is negative. They
// are whole numbers below 2^24, which single precision holds exactly.
class Edges {
public:
    // The corners count from the tile's first pixel.
    explicit Edges(const Point (&corner)[3]) {
        i64 cross[3], area = 0;
#pragma GCC unroll 3
        for (int i = 0; i < 3; i++) {
            const Point p = corner[i], q = corner[(i + 1) % 3];
            area += cross[i] = i64(p.x) * q.y - i64(q.x) * p.y;
        }
        hasArea = area != 0;
        const i32 winding = i32(area >> 63) | 1;
#pragma GCC unroll 3
        for (int i = 0; i < 3; i++) {
            const Point p = corner[i], q = corner[(i + 1) % 3];
            const i32 perColumn = (p.y - q.y) * winding, perRow = (q.x - p.x) * winding;
            const bool isTopOrLeft = 2 * perColumn + (perRow > 0) > 0;
            constexpr i64 outOfReach = 1 << 23;  // more than an edge changes in a tile
            const i64 first = (cross[i] * winding - !isTopOrLeft) >> 4;
            const i32 limited = i32(std::min(std::max(first, -outOfReach), outOfReach));
            right[i] = real(all(perColumn));
            down[i] = real(all(perRow));
            start[i] = real(all(limited));
        }
    }

    bool hasArea;

    // Trivial rejection: where each edge has at least one corner of a strip's two rows on its inner side.
    Group reached(u32 firstStrip) const {
        const Reals rows = byLane<Reals, 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30>();
        const Reals left = all(f32(i32(firstStrip * stripWidth)));
        Reals best[3];
#pragma GCC unroll 3
        for (int i = 0; i < 3; i++)
            best[i] = start[i] + greatest(right[i], Reals{}) * f32(stripWidth - 1) +
                      greatest(down[i], Reals{}) + (left * right[i] + rows * down[i]);
        Group outside = 0;
#pragma GCC unroll 16
        for (u32 bit = 0; bit < stripsOfGroup * cellRows; bit += lanes) {
            const f32 x = f32(bit / cellRows * stripWidth), y = f32(bit % cellRows * 2);
            const auto edge = [&](int i) {
                const Reals inStrip = x == 0 ? best[i] : best[i] + x * right[i];
                return Ints(y == 0 ? inStrip : inStrip + y * down[i]);
            };
            outside |= Group(bitsOf(negative(edge(0) | edge(1) | edge(2)))) << bit;
        }
        return ~outside;
    }

    Mask inside(Reals x, Reals y) const {
        const auto edge = [&](int i) { return Ints(start[i] + y * down[i] + x * right[i]); };
        return negative(~(edge(0) | edge(1) | edge(2)));
    }

private:
    Reals start[3], right[3], down[3];
};

// A sprite fills its box.
struct NoEdges {
    Group reached(u32) const { return ~Group(0); }
    Mask inside(Reals, Reals) const { return maskOf(allLanes); }
};

// A plane of depths, cell by cell.
class SlopedDepth {
public:
    SlopedDepth(const DepthPlane& whole, const Tile& tile) : plane(whole) {
        plane.start = whole.at(tile.x, tile.y);
        even = byLane<Longs, 0, 0, 2, 2, 4, 4, 6, 6>() * plane.right +
               (byLane<Longs, 0, -1, 0, -1, 0, -1, 0, -1>() & plane.down);
        odd = even + plane.right;
    }

    Words at(const CellPlace& place) const {
        const u64 first = plane.at(place.column, place.row);
        return highWords(even + first, odd + first);
    }

private:
    DepthPlane plane;
    Longs even, odd;  // of the lanes, from the cell's first pixel
};

struct LevelDepth {
    Words depth;
    Words at(const CellPlace&) const { return depth; }
};

template <Paint::Depth test>
class Coverage {
public:
    Coverage(const Paint& p, Tile& t, CellQueue& q) : paint(p), tile(t), queue(q), scissor(scissorIn(p, t)) {
        scissor = {scissor.left - t.x, scissor.top - t.y, scissor.right - t.x, scissor.bottom - t.y};
    }

    void addTriangle(const Shape& shape) {
        const Point corners[3] = {inTile(shape[0]), inTile(shape[1]), inTile(shape[2])};
        const auto& [a, b, c] = corners;
        const Box box = boxOf({std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y})},
                              {std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y})});
        const Edges edges(corners);
        if (box.empty() || !edges.hasArea)
            return;
        const TriangleSlopes slopes(paint, shape);
        if (addCells(edges, SlopedDepth(slopes.depth(), tile), box, scissor))
            addSource(slopes.values(paint));
    }

    void addSprite(const Shape& shape) {
        const Point a = inTile(shape[0]), b = inTile(shape[1]);
        const Box box =
            boxOf({std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)});
        if (!box.empty() && addCells(NoEdges(), LevelDepth{all(shape[1].z)}, box, box))
            addSource(valuesOf(paint, shape));
    }

private:
    const Paint& paint;
    Tile& tile;
    CellQueue& queue;
    Box scissor;  // like all places here from the tile's first pixel

    Point inTile(const gs::Vertex& vertex) const {
        const Point p = place(paint, vertex);
        return {p.x - 16 * tile.x, p.y - 16 * tile.y};
    }

    Box boxOf(Point low, Point high) const {
        return {std::max(pixelFrom(low.x), scissor.left), std::max(pixelFrom(low.y), scissor.top),
                std::min(pixelFrom(high.x), scissor.right), std::min(pixelFrom(high.y), scissor.bottom)};
    }

    static Mask within(const Box& box, Reals x, Reals y) {
        return negative(~(Ints(x - f32(box.left)) | Ints(f32(box.right - 1) - x) | Ints(y - f32(box.top)) |
                          Ints(f32(box.bottom - 1) - y)));
    }

    // Looks at the cells of `box`; pixels must also lie in `limits`. False: there were none to draw.
    template <class Outline, class Depths>
    bool addCells(const Outline& outline, const Depths& depths, const Box& box, const Box& limits) {
        const bool cutsCells = (limits.left | limits.right) % stripWidth || (limits.top | limits.bottom) % 2;
        const bool usesDepth = paint.usesDepth(), late = writesDepthLate(paint);
        const bool early = paint.depthWrite && !late, testsDestination = paint.destinationTest;
        const Words flip = all(paint.destinationFlip);
        const DepthBuffer<test> buffer(paint);
        const Source* const source = &queue.sources[queue.sourceCount];
        u32 *const colours = tile.colour, *const storedDepths = tile.depth;
        u32 count = queue.count;

        const auto addCell = [&](u32 number) {
            const CellPlace& place = cellPlaces[number];
            const Reals x = laneX() + place.x, y = laneY() + place.y;
            Mask covered = outline.inside(x, y);
            if (cutsCells)
                covered &= within(limits, x, y);
            if (testsDestination)
                covered &= negative(Ints(wordsAt(colours, place.colour) ^ flip));
            if (test != Paint::Depth::None || usesDepth) {
                const Words depth = least(depths.at(place), buffer.limit);
                Words& stored = wordsAt(storedDepths, place.depth);
                covered = buffer.passing(covered, depth, stored);
                if (early)
                    buffer.write(covered, depth, stored);
                if (late)
                    queue.depths[count] = depth;
            }
            const u32 bits = bitsOf(covered);
            queue.cells[count] = {source, u16(number), u16(bits)};
            count += bits != 0;
        };

        for (u32 strip = u32(box.left) / stripWidth; i32(strip * stripWidth) < box.right;
             strip += stripsOfGroup)
            for (Group left = groupInBox(box, strip) & outline.reached(strip); left; left &= left - 1)
#pragma GCC unroll 4
                for (u32 i = 0; i < cellsAcrossStrip; i++)
                    addCell((strip * cellRows + u32(std::countr_zero(left))) * cellsAcrossStrip + i);
        const bool any = count != queue.count;
        queue.count = count;
        return any;
    }

    void addSource(const Values& values) {
        Source& source = queue.sources[queue.sourceCount++];
        source.values = values;
        source.values.x0 -= f32(tile.x);
        source.values.y0 -= f32(tile.y);
        const __m128i channels = _mm_packs_epi32(_mm_cvttps_epi32(values.colour), _mm_setzero_si128());
        source.colour = u32(_mm_cvtsi128_si32(_mm_packus_epi16(channels, channels)));
    }
};

}  // namespace
}  // namespace platform::raster
