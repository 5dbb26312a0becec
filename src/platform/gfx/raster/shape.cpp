#include "platform/gfx/raster/shape.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/numbers.h"

namespace platform::raster {
namespace {

struct Point {
    i32 x, y;  // sixteenths of a pixel
};

Point place(const Paint& paint, const gs::Vertex& v) { return {v.x - paint.offsetX, v.y - paint.offsetY}; }

// The first pixel at or behind a place, and the nearest one.
constexpr i32 pixelFrom(i32 sixteenths) { return (sixteenths + 15) >> 4; }
constexpr i32 nearestPixel(i32 sixteenths) { return (sixteenths + 8) >> 4; }

constexpr i64 floorDivide(i64 a, i64 b) { return a / b - (a % b != 0 && (a < 0) != (b < 0)); }

class RowWriter {
public:
    RowWriter(const Box& box, i32 x, i32 y, Rows& to) : part(box), tileX(x), tileY(y), rows(to) {}

    void set(i32 y, i32 left, i32 right) {
        left = std::max(left, part.left) - tileX;
        right = std::min(right, part.right) - tileX;
        const bool covered = left < right;
        rows.left[y - tileY] = covered ? u8(left) : 0;
        rows.right[y - tileY] = covered ? u8(right) : 0;
        any |= covered;
    }
    bool limit(i32 top, i32 bottom) {
        rows.top = std::max(top, part.top) - tileY;
        rows.bottom = std::min(bottom, part.bottom) - tileY;
        return rows.top < rows.bottom;
    }

    const Box& part;
    const i32 tileX, tileY;
    Rows& rows;
    bool any = false;
};

// One side of a triangle. A row meets it at a multiple of 1 / (16 x height in sixteenths), more than 2^-22
// pixels from any pixel that it doesn't hit exactly; the error of double precision is far smaller. So the
// rounding below finds the same pixel as exact arithmetic does, and neighbours share no pixel.
struct Edge {
    f64 x, y, slope;

    Edge(Point from, Point to)
        : x(from.x / 16.0), y(from.y / 16.0), slope(f64(to.x - from.x) / (to.y - from.y)) {}
    i32 firstPixel(i32 row) const {
        constexpr i32 lift = 8192;  // makes the number positive, which truncation rounds down
        return i32(x + (row - y) * slope + (lift + 1 - 0x1p-22)) - lift;
    }
};

bool triangleRows(Point a, Point b, Point c, RowWriter& out) {
    if (b.y < a.y)
        std::swap(a, b);
    if (c.y < a.y)
        std::swap(a, c);
    if (c.y < b.y)
        std::swap(b, c);
    if (!out.limit(pixelFrom(a.y), pixelFrom(c.y)))
        return false;
    const i64 side = i64(b.x - a.x) * (c.y - a.y) - i64(c.x - a.x) * (b.y - a.y);
    if (side == 0)
        return false;
    const Edge whole(a, c);
    const i32 end = out.rows.bottom + out.tileY, middle = std::min(pixelFrom(b.y), end);
    i32 y = out.rows.top + out.tileY;
    const auto fill = [&](const Edge& half, i32 bottom) {
        const Edge &left = side > 0 ? whole : half, &right = side > 0 ? half : whole;
        for (; y < bottom; y++)
            out.set(y, left.firstPixel(y), right.firstPixel(y));
    };
    if (y < middle)
        fill(Edge(a, b), middle);
    if (y < end)
        fill(Edge(b, c), end);
    return out.any;
}

bool lineRows(Point a, Point b, RowWriter& out) {
    const i32 dx = b.x - a.x, dy = b.y - a.y;
    const bool flat = std::abs(dx) >= std::abs(dy);
    const i32 from = nearestPixel(flat ? a.x : a.y), to = nearestPixel(flat ? b.x : b.y);
    // The first pixel is drawn, the last isn't.
    const i32 first = from < to ? from : to + 1, end = from < to ? to : from + 1;
    if (from == to)
        return false;
    if (!flat) {
        if (!out.limit(first, end))
            return false;
        for (i32 y = out.rows.top + out.tileY; y < out.rows.bottom + out.tileY; y++) {
            const i32 x = i32(floorDivide(i64(16 * y - a.y) * dx + i64(a.x + 8) * dy, 16 * i64(dy)));
            out.set(y, x, x + 1);
        }
        return out.any;
    }
    Rows& rows = out.rows;
    rows.top = tileHeight;
    rows.bottom = 0;
    for (i32 x = std::max(first, out.part.left); x < std::min(end, out.part.right); x++) {
        const i32 y = i32(floorDivide(i64(16 * x - a.x) * dy + i64(a.y + 8) * dx, 16 * i64(dx)));
        if (y < out.part.top || y >= out.part.bottom)
            continue;
        const i32 row = y - out.tileY, column = x - out.tileX;
        if (row < rows.top || row >= rows.bottom)
            rows.left[row] = u8(column);
        rows.right[row] = u8(column + 1);
        rows.top = std::min(rows.top, row);
        rows.bottom = std::max(rows.bottom, row + 1);
    }
    return rows.top < rows.bottom;
}

// 32 bits of fraction modulo 2^64: a depth that leaves the range on the way to a pixel comes back there.
u64 fixedDepth(f64 value) {
    if (std::abs(value) >= 0x1p31)
        value -= 0x1p32 * std::floor(value * 0x1p-32 + 0.5);
    return u64(i64(value * 0x1p32));
}

// Keeps evenly changing bytes from falling below a whole number that they should meet.
constexpr f32 nudge = 1.0f / 1024;

void copyColour(const gs::Vertex& v, f32* to) {
    to[0] = v.r + nudge;
    to[1] = v.g + nudge;
    to[2] = v.b + nudge;
    to[3] = v.a + nudge;
}

void copyTexture(const Paint& paint, const gs::Vertex& v, f32* to) {
    to[0] = paint.texelCoordinates ? v.u : v.s * paint.width;
    to[1] = paint.texelCoordinates ? v.v : v.t * paint.height;
    to[2] = v.q;
    to[3] = v.fog + nudge;
}

// Sets the start at vertex a; the steps are 0.
void startAt(const Paint& paint, const gs::Vertex& a, const gs::Vertex& last, Values& values) {
    std::memset(&values, 0, sizeof values);
    const Point p = place(paint, a);
    values.x0 = f32(p.x) / 16;
    values.y0 = f32(p.y) / 16;
    copyColour(paint.gouraud ? a : last, values.colour);
    copyTexture(paint, a, values.texture);
    values.depth = (u64(a.z) << 32) + 0x80000000;
    values.perspective = paint.textured && !paint.texelCoordinates;
}

void setDepthSteps(Point at, f64 right, f64 down, Values& values) {
    values.depthRight = fixedDepth(right);
    values.depthDown = fixedDepth(down);
    values.depth -= fixedDepth(((at.x & 15) * right + (at.y & 15) * down) / 16);
    values.depth -= u64(i64(at.x >> 4)) * values.depthRight + u64(i64(at.y >> 4)) * values.depthDown;
}

void triangleValues(const Paint& paint, const gs::Vertex* v, Values& values) {
    startAt(paint, v[0], v[2], values);
    const Point a = place(paint, v[0]), b = place(paint, v[1]), c = place(paint, v[2]);
    const f64 scale = 16.0 / f64(i64(b.x - a.x) * (c.y - a.y) - i64(c.x - a.x) * (b.y - a.y));
    // How much of the differences to b and to c one pixel to the right and one down bring.
    const f64 rightB = (c.y - a.y) * scale, rightC = (a.y - b.y) * scale;
    const f64 downB = (a.x - c.x) * scale, downC = (b.x - a.x) * scale;
    const f32 rb = f32(rightB), rc = f32(rightC), db = f32(downB), dc = f32(downC);
    const auto steps = [&](const f32* from, const f32* atB, const f32* atC, f32* right, f32* down) {
        for (int i = 0; i < 4; i++) {
            const f32 toB = atB[i] - from[i], toC = atC[i] - from[i];
            right[i] = toB * rb + toC * rc;
            down[i] = toB * db + toC * dc;
        }
    };
    f32 atB[4], atC[4];
    if (paint.gouraud) {
        copyColour(v[1], atB);
        copyColour(v[2], atC);
        steps(values.colour, atB, atC, values.colourRight, values.colourDown);
    }
    if (paint.textured || paint.fogged) {
        copyTexture(paint, v[1], atB);
        copyTexture(paint, v[2], atC);
        steps(values.texture, atB, atC, values.textureRight, values.textureDown);
    }
    const f64 depthB = f64(v[1].z) - v[0].z, depthC = f64(v[2].z) - v[0].z;
    setDepthSteps(a, depthB * rightB + depthC * rightC, depthB * downB + depthC * downC, values);
}

void lineValues(const Paint& paint, const gs::Vertex* v, Values& values) {
    startAt(paint, v[0], v[1], values);
    const Point a = place(paint, v[0]), b = place(paint, v[1]);
    const i32 dx = b.x - a.x, dy = b.y - a.y;
    const bool flat = std::abs(dx) >= std::abs(dy);
    const f32 scale = 16.0f / f32(flat ? dx : dy);
    f32 end[4];
    copyColour(paint.gouraud ? v[0] : v[1], end);
    if (paint.gouraud)
        copyColour(v[1], end);
    for (int i = 0; i < 4; i++)
        (flat ? values.colourRight : values.colourDown)[i] = (end[i] - values.colour[i]) * scale;
    copyTexture(paint, v[1], end);
    for (int i = 0; i < 4; i++)
        (flat ? values.textureRight : values.textureDown)[i] = (end[i] - values.texture[i]) * scale;
    const f64 depth = (f64(v[1].z) - v[0].z) * 16 / (flat ? dx : dy);
    setDepthSteps(a, flat ? depth : 0, flat ? 0 : depth, values);
}

void spriteValues(const Paint& paint, const gs::Vertex* v, Values& values) {
    gs::Vertex corner[2] = {v[0], v[1]};
    for (gs::Vertex& c : corner) {
        c.s = safeDivide(c.s, c.q);
        c.t = safeDivide(c.t, c.q);
    }
    startAt(paint, corner[0], corner[1], values);
    copyColour(v[1], values.colour);
    values.depth = (u64(v[1].z) << 32) + 0x80000000;
    f32 end[4];
    copyTexture(paint, corner[1], end);
    const Point a = place(paint, v[0]), b = place(paint, v[1]);
    values.textureRight[0] = (end[0] - values.texture[0]) * 16 / f32(b.x - a.x);
    values.textureDown[1] = (end[1] - values.texture[1]) * 16 / f32(b.y - a.y);
    values.texture[2] = end[2];
    values.texture[3] = end[3];
    values.perspective = false;
}

}  // namespace

Box bounds(const Paint& paint, Primitive primitive, const gs::Vertex* vertices) {
    const Point a = place(paint, vertices[0]);
    if (primitive == Primitive::Point)
        return {nearestPixel(a.x), nearestPixel(a.y), nearestPixel(a.x) + 1, nearestPixel(a.y) + 1};
    const Point b = place(paint, vertices[1]);
    Point low = {std::min(a.x, b.x), std::min(a.y, b.y)}, high = {std::max(a.x, b.x), std::max(a.y, b.y)};
    if (primitive == Primitive::Line)
        return {nearestPixel(low.x), nearestPixel(low.y), nearestPixel(high.x) + 1, nearestPixel(high.y) + 1};
    if (primitive == Primitive::Triangle) {
        const Point c = place(paint, vertices[2]);
        low = {std::min(low.x, c.x), std::min(low.y, c.y)};
        high = {std::max(high.x, c.x), std::max(high.y, c.y)};
    }
    return {pixelFrom(low.x), pixelFrom(low.y), pixelFrom(high.x), pixelFrom(high.y)};
}

bool findRows(const Paint& paint, Primitive primitive, const gs::Vertex* vertices, const Box& part, i32 tileX,
              i32 tileY, Rows& rows) {
    RowWriter out(part, tileX, tileY, rows);
    if (primitive == Primitive::Triangle)
        return triangleRows(place(paint, vertices[0]), place(paint, vertices[1]), place(paint, vertices[2]),
                            out);
    if (primitive == Primitive::Line)
        return lineRows(place(paint, vertices[0]), place(paint, vertices[1]), out);
    const Box box = bounds(paint, primitive, vertices);
    if (!out.limit(box.top, box.bottom))
        return false;
    for (i32 row = rows.top; row < rows.bottom; row++)
        out.set(row + tileY, box.left, box.right);
    return out.any;
}

void findValues(const Paint& paint, Primitive primitive, const gs::Vertex* vertices, Values& values) {
    switch (primitive) {
        case Primitive::Point:
            startAt(paint, vertices[0], vertices[0], values);
            break;
        case Primitive::Line:
            lineValues(paint, vertices, values);
            break;
        case Primitive::Triangle:
            triangleValues(paint, vertices, values);
            break;
        case Primitive::Sprite:
            spriteValues(paint, vertices, values);
            break;
    }
}

}  // namespace platform::raster
