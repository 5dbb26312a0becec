#pragma once

#include "platform/gfx/raster/cells/triangles.h"

// The first stage: finds the cells in which a primitive has pixels that aren't hidden, and queues them. All
// places count from the tile's first pixel.
namespace platform::raster {
namespace {

// Four columns of cells side by side: a bit for each cell, column after column.
constexpr u32 groupColumns = 4;
using Group = u64;

// Calls visit(number) for the cells that meet a box and that an outline may reach.
template <class Outline, class Visit>
inline void forCells(const Box& box, const Outline& outline, const Visit& visit) {
    const u32 rows = (2u << u32(box.bottom - 1) / 2) - (1u << u32(box.top) / 2);
    const u32 end = u32(box.right - 1) / cellWidth + 1;
    u32 column = u32(box.left) / cellWidth;
    do {
        const u32 missing = groupColumns - std::min(end - column, groupColumns);
        const Group inBox = rows * (0x0001000100010001u >> cellRows * missing);
        const bool few = std::popcount(inBox) <= 8;  // looking at each is quicker than sorting some out
        for (Group rest = few ? inBox : inBox & outline.reached(column); rest; rest &= rest - 1)
            visit(column * cellRows + u32(std::countr_zero(rest)));
    } while ((column += groupColumns) < end);
}

inline bool cutsCells(const Box& box) {
    return (box.left | box.right) % cellWidth || (box.top | box.bottom) % 2;
}

inline Mask within(const Box& box, const CellPlace& place) {
    const Ints x = truncated(laneX()) + place.column, y = truncated(laneY()) + place.row;
    return negative(~((x - box.left) | (box.right - 1 - x) | (y - box.top) | (box.bottom - 1 - y)));
}

class TriangleOutline {
public:
    TriangleOutline(const Triangles& triangles, u32 lane) {
#pragma GCC unroll 3
        for (int i = 0; i < 3; i++) {
            const Planes& edge = triangles.edges[i];
            right[i] = spread(edge.right, lane);
            down[i] = spread(edge.down, lane);
            start[i] = moved(spread(edge.start, lane), i, laneX(), laneY());
            reach[i] = spread(triangles.reach[i], lane);
        }
    }

    // Trivial rejection: leaves the cells that have at least one corner on the inner side of each edge.
    Group reached(u32 firstColumn) const {
        const Reals rows = byLane<Reals, 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30>();
        const Reals left = real(all(i32(firstColumn * cellWidth)));
        const Reals first[3] = {moved(reach[0], 0, left, rows), moved(reach[1], 1, left, rows),
                                moved(reach[2], 2, left, rows)};
        Group outside = 0;
#pragma GCC unroll 16
        for (u32 bit = 0; bit < groupColumns * cellRows; bit += lanes) {
            const f32 x = f32(bit / cellRows * cellWidth), y = f32(bit % cellRows * 2);
            const auto edge = [&](int i) {
                const Reals inColumn = x == 0 ? first[i] : exactMultiplyAdd(all(x), right[i], first[i]);
                return Ints(y == 0 ? inColumn : exactMultiplyAdd(all(y), down[i], inColumn));
            };
            outside |= Group(bitsOf(negative(edge(0) | edge(1) | edge(2)))) << bit;
        }
        return ~outside;
    }

    Mask inside(const CellPlace& place) const {
        const auto edge = [&](int i) { return Ints(moved(start[i], i, all(place.x), all(place.y))); };
        return negative(~(edge(0) | edge(1) | edge(2)));
    }

private:
    Reals start[3], reach[3], right[3], down[3];

    Reals moved(Reals value, int edge, Reals x, Reals y) const {
        return exactMultiplyAdd(x, right[edge], exactMultiplyAdd(y, down[edge], value));
    }
};

// A sprite fills its box.
struct BoxOutline {
    Group reached(u32) const { return ~Group(0); }
    Mask inside(const CellPlace&) const { return maskOf(allLanes); }
};

// A sprite that fills its box, except cells in which everything drawn so far is nearer.
class DeepOutline : public BoxOutline {
public:
    template <Paint::Depth test>
    DeepOutline(const DepthBuffer<test>& buffer, Words depth, const Tile& tile) {
        for (u32 i = 0; i < cellsOfTile; i++) {
            const Words stored = wordsAt(tile.depth, cellPlaces[i].depth);
            const bool any = bitsOf(buffer.passing(maskOf(allLanes), depth, stored));
            columns[i / cellRows] |= u16(any << i % cellRows);
        }
    }
    Group reached(u32 firstColumn) const {
        Group group;
        std::memcpy(&group, columns + firstColumn, sizeof group);
        return group;
    }

private:
    u16 columns[tileWidth / cellWidth + groupColumns] = {};
};

// A plane of depths, cell by cell.
class SlopedDepth {
public:
    explicit SlopedDepth(const DepthPlane& plane)
        : right(plane.right),
          down(plane.down),
          even(byLane<Longs, 0, 0, 2, 2, 4, 4, 6, 6>() * right +
               (byLane<Longs, 0, -1, 0, -1, 0, -1, 0, -1>() & down) + plane.start),
          odd(even + right) {}

    Words at(const CellPlace& place) const {
        const u64 step = place.column * right + place.row * down;
        return highWords(even + step, odd + step);
    }

private:
    u64 right, down;
    Longs even, odd;  // of the lanes of the first cell
};

struct LevelDepth {
    Words depth;
    Words at(const CellPlace&) const { return depth; }
};

template <Paint::Depth test, DepthWrite write>
class Coverage {
public:
    Coverage(const Paint& paint, const Tile& tile, const Box& clip)
        : colours(tile.colour),
          storedDepths(tile.depth),
          buffer(paint),
          limits(clip),
          isCut(cutsCells(clip)),
          testsDestination(paint.destinationTest),
          destinationFlip(paint.destinationFlip) {}

    // The pixels of a cell that pass the tests so far. Their depth is written, unless that has to wait.
    Mask passing(const CellPlace& place, Mask covered, Words depth) const {
        if (isCut | testsDestination) {
            if (isCut)
                covered &= within(limits, place);
            if (testsDestination)
                covered &= negative(Ints(wordsAt(colours, place.colour) ^ destinationFlip));
        }
        if constexpr (test != Paint::Depth::None || write == DepthWrite::Early) {
            Words& stored = wordsAt(storedDepths, place.depth);
            covered = buffer.passing(covered, depth, stored);
            if constexpr (write == DepthWrite::Early)
                buffer.write(covered, depth, stored);
        }
        return covered;
    }

    Words limited(Words depth) const { return least(depth, buffer.limit); }

    template <class Outline, class Depths>
    void queueCells(const Box& box, const Outline& outline, const Depths& depths, u32 source,
                    CellQueue& queue) const {
        u32 count = queue.count;
        forCells(box, outline, [&](u32 number) {
            const CellPlace& place = cellPlaces[number];
            const Words depth = limited(depths.at(place));
            const u32 covered = bitsOf(passing(place, outline.inside(place), depth));
            if constexpr (write == DepthWrite::Late)
                queue.depths[count] = depth;
            queue.cells[count] = {covered, u16(number), u16(source)};
            count += covered != 0;
        });
        queue.count = count;
    }

private:
    u32 *colours, *storedDepths;
    DepthBuffer<test> buffer;
    Box limits;
    bool isCut, testsDestination;
    u32 destinationFlip;
};

}  // namespace
}  // namespace platform::raster
