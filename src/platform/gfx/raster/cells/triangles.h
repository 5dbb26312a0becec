#pragma once

#include "platform/gfx/raster/cells/cell.h"

// Triangle set-up, for as many triangles at once as a vector has lanes. The arithmetic is that of values.cpp.
namespace platform::raster {
namespace {

using Doubles [[gnu::vector_size(8 * lanes)]] = f64;

class Triangles {
public:
    // The scissor, like all places here, counts from the tile's first pixel.
    Triangles(const Paint& paint, std::span<const Shape> shapes, const Tile& tile, const Box& scissor)
        : vertices(shapes[0].corners) {
        for (u32 i = 0; i < shapes.size(); i++)
            firstCorners[i] = i32(shapes[i].corners - vertices) * quadIndex(sizeof(gs::Vertex));
        readCorners(paint.offsetX + 16 * tile.x, paint.offsetY + 16 * tile.y);
        findBoxes(scissor);
        findEdges();
        findSlopes();
        present &= (1u << shapes.size()) - 1;
    }

    u32 present;  // a bit for each triangle that has an area, and whose box meets the scissor
    Ints left, top, right, bottom;

    // Edge functions: a pixel is inside when none of the three is negative. They are whole numbers below
    // 2^24, which single precision holds exactly.
    Planes edges[3];
    Reals reach[3];  // the largest value of each edge function in the tile's first cell

    DepthPlane depth(u32 i) const { return {{x[0][i], y[0][i]}, z[0][i], depthRight[i], depthDown[i]}; }

    bool hasOneDepth(u32 i) const { return z[0][i] == z[1][i] && z[0][i] == z[2][i]; }
    u32 firstDepth(u32 i) const { return z[0][i]; }

    void findValues(const Paint& paint, Sources& sources) const {
        sources.x0 = real(x[0]) * (1.0f / 16);
        sources.y0 = real(y[0]) * (1.0f / 16);
        sources.perspective = false;
        sources.flatColour = colour[2];
        const u32 counts = paint.writesOnlyAlpha() ? 0xFF000000 : 0xFFFFFFFF;
        sources.gouraud = paint.gouraud && any(((colour[0] ^ colour[2]) | (colour[1] ^ colour[2])) & counts);
        const auto byte = [&](Words words, u32 i) { return real(Ints(words >> 8 * i & 255)) + nudge; };
        for (u32 i = 0; i < 4 && sources.gouraud; i++)
            sources.colour[i] = through(byte(colour[0], i), byte(colour[1], i), byte(colour[2], i));
        if (paint.fogged)
            sources.texture[3] = through(byte(fog[0], 0), byte(fog[1], 0), byte(fog[2], 0));
        if (!paint.textured)
            return;
        Reals s[3], t[3], q[3];
        for (u32 i = 0; i < 3; i++) {
            Words words[4];
            gatherQuads(&vertices[i].s, reinterpret_cast<const i32*>(&firstCorners), words);
            s[i] = paint.texelCoordinates ? real(Ints(words[3] & 0xFFFF)) : Reals(words[0]) * paint.width;
            t[i] = paint.texelCoordinates ? real(Ints(words[3] >> 16)) : Reals(words[1]) * paint.height;
            q[i] = Reals(words[2]);
        }
        constexpr u32 one = std::bit_cast<u32>(1.0f);
        sources.perspective =
            !paint.texelCoordinates && any((Words(q[0]) ^ one) | (Words(q[1]) ^ one) | (Words(q[2]) ^ one));
        sources.texture[0] = through(s[0], s[1], s[2]);
        sources.texture[1] = through(t[0], t[1], t[2]);
        sources.texture[2] = through(q[0], q[1], q[2]);
    }

private:
    bool any(Words bits) const { return present & bitsOf(above(bits, Words{})); }

    const gs::Vertex* vertices;
    Ints firstCorners = {};  // indices for gatherQuads, counted from `vertices`

    Ints x[3], y[3];  // sixteenths of a pixel
    Words z[3], colour[3], fog[3];
    Doubles area;  // twice, with the sign of the winding
    Doubles depthRight, depthDown;
    Reals rightB, rightC, downB, downC;  // barycentric steps

    void readCorners(i32 originX, i32 originY) {
        for (u32 i = 0; i < 3; i++) {
            Words words[4];
            gatherQuads(vertices + i, reinterpret_cast<const i32*>(&firstCorners), words);
            x[i] = Ints(words[0] & 0xFFFF) - originX;
            y[i] = Ints(words[0] >> 16) - originY;
            z[i] = words[1];
            colour[i] = words[2];
            fog[i] = words[3];
        }
    }

    void findBoxes(const Box& scissor) {
        const auto first = [&](const Ints* at) { return (least(least(at[0], at[1]), at[2]) + 15) >> 4; };
        const auto end = [&](const Ints* at) { return (greatest(greatest(at[0], at[1]), at[2]) + 15) >> 4; };
        left = greatest(first(x), all(scissor.left));
        top = greatest(first(y), all(scissor.top));
        right = least(end(x), all(scissor.right));
        bottom = least(end(y), all(scissor.bottom));
        present = bitsOf(above(right, left) & above(bottom, top));
    }

    void findEdges() {
        const Doubles acrossB = __builtin_convertvector(x[1] - x[0], Doubles);
        const Doubles acrossC = __builtin_convertvector(x[2] - x[0], Doubles);
        area = acrossB * __builtin_convertvector(y[2] - y[0], Doubles) -
               acrossC * __builtin_convertvector(y[1] - y[0], Doubles);
        const Ints areaBits = Ints(__builtin_convertvector(area, Reals)), backwards = areaBits >> 31;
        present &= bitsOf(above(areaBits & 0x7FFFFFFF, Ints{}));

#pragma GCC unroll 3
        for (u32 i = 0; i < 3; i++) {
            const u32 next = (i + 1) % 3;
            const Ints perColumn = ((y[i] - y[next]) ^ backwards) - backwards;
            const Ints perRow = ((x[next] - x[i]) ^ backwards) - backwards;
            // All bits are set for an edge that excludes the pixels on it: neither a left nor a top one.
            const Ints excludes = (2 * perColumn - (-perRow >> 31) - 1) >> 31;
            Planes& edge = edges[i];
            edge.right = real(perColumn);
            edge.down = real(perRow);
            // The value at the tile's first pixel may need more than 32 bits, but then the edge is far away.
            const Words exact =
                Words(excludes) - Words(perColumn) * Words(x[i]) - Words(perRow) * Words(y[i]);
            const Reals rough = -(edge.right * real(x[i]) + edge.down * real(y[i]));
            const Mask isFar = above(Ints(rough) & 0x7FFFFFFF, Ints(all(0x1p27f)));
            edge.start = Reals(select(isFar, Words(rough), Words(real(Ints(exact) >> 4))));
            reach[i] = edge.start + greatest(edge.right, Reals{}) * f32(cellWidth - 1) +
                       greatest(edge.down, Reals{});
        }
    }

    void findSlopes() {
        const Doubles scale = 16.0 / area;
        const Doubles rb = __builtin_convertvector(y[2] - y[0], Doubles) * scale;
        const Doubles rc = __builtin_convertvector(y[0] - y[1], Doubles) * scale;
        const Doubles db = __builtin_convertvector(x[0] - x[2], Doubles) * scale;
        const Doubles dc = __builtin_convertvector(x[1] - x[0], Doubles) * scale;
        rightB = __builtin_convertvector(rb, Reals);
        rightC = __builtin_convertvector(rc, Reals);
        downB = __builtin_convertvector(db, Reals);
        downC = __builtin_convertvector(dc, Reals);

        constexpr u32 sign = 0x80000000;  // only signed numbers are converted quickly
        const Doubles first = __builtin_convertvector(Ints(z[0] ^ sign), Doubles);
        const Doubles toB = __builtin_convertvector(Ints(z[1] ^ sign), Doubles) - first;
        const Doubles toC = __builtin_convertvector(Ints(z[2] ^ sign), Doubles) - first;
        depthRight = toB * rb + toC * rc;
        depthDown = toB * db + toC * dc;
    }

    Planes through(Reals a, Reals b, Reals c) const {
        return {a, (b - a) * rightB + (c - a) * rightC, (b - a) * downB + (c - a) * downC};
    }
};

}  // namespace
}  // namespace platform::raster
