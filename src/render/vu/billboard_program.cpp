#include <cmath>

#include "render/vu/programs.h"
#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

// A chunk is a tag, the texels of the four corners with the count in their w, and the billboards.
constexpr u32 billboardHeader = 8, cornerTexels = 4;
constexpr u32 billboardSize = 3;  // (-sine, cosine, sine) of its turn; colour; centre and size
constexpr u32 billboardCorners = 4;
constexpr f32 largestDiagonal = 255;  // pixels each way, in the mode that limits it

// Finds the corners of billboards on the screen.
class BillboardPlacer {
public:
    BillboardPlacer(const Vu1& unit, bool limitsSize)
        : screen(unit),
          scale(unit.memory[screenScale]),
          offset(load(unit.memory[screenOffset])),
          zoom(unit.memory[viewZoom].real[3]),
          diagonalLimit(limitsSize ? largestDiagonal : platform::largest) {}

    // Writes a place to every second quadword, starting at `corners`. False when the billboard isn't drawn.
    // Billboards are dropped rather than clipped, so that one which passes the eye doesn't fill the picture.
    bool place(const Quadword* billboard, Quadword* corners) const {
        Quadword centre;
        store(centre, screen.transform(load(billboard[2])));
        const f32 q = platform::safeDivide(scale.real[3], centre.real[3]);
        const f32 x = centre.real[0] * q, y = centre.real[1] * q, depth = centre.real[2] * q;

        const f32* const turn = billboard[0].real;
        const f32 size = billboard[2].real[3] * zoom * q;
        const f32 ax = turn[0] * size * scale.real[0], ay = turn[1] * size * scale.real[1];
        const f32 bx = turn[1] * size * scale.real[0], by = turn[2] * size * scale.real[1];

        // Written so that the tests fail for numbers that aren't finite.
        const bool inDepth = q < 0 && std::abs(depth) <= scale.real[2];
        const bool inGuardBand = std::abs(x) + std::abs(ax) + std::abs(bx) <= std::abs(scale.real[0]) &&
                                 std::abs(y) + std::abs(ay) + std::abs(by) <= std::abs(scale.real[1]);
        const bool small = 2 * std::abs(ax + bx) <= diagonalLimit && 2 * std::abs(ay + by) <= diagonalLimit;
        if (!inDepth || !inGuardBand || !small)
            return false;

        for (u32 i = 0; i < billboardCorners; i++) {
            const f32 a = i % 2 ? 1 : -1, b = i / 2 ? 1 : -1;
            const __m128 fromCentre = _mm_setr_ps(x + a * ax + b * bx, y + a * ay + b * by, depth, 0);
            store(corners[2 * i], toFixed4(_mm_add_ps(fromCentre, offset)));
            corners[2 * i].word[3] = 0;
        }
        return true;
    }

private:
    const Screen screen;
    const Quadword scale;
    const __m128 offset;
    const f32 zoom;
    const f32 diagonalLimit;
};

}  // namespace

void drawBillboardChunk(Vu1& unit, Loop loop) {
    namespace gif = platform::gif;
    const Records chunk(unit, billboardHeader, billboardSize, unit.in(cornerTexels).word[3]);
    const BillboardPlacer placer(unit, loop.mode == 1);

    Quadword packet[2 + 2 * billboardCorners];  // tag, colour, and texel and place of each corner
    packet[0] = gif::packedTag(gif::Tag::prim.of(unit.in(0).half[0]), gif::billboardRegisters, 1);
    for (u32 i = 0; i < billboardCorners; i++)
        packet[2 + 2 * i] = unit.in(cornerTexels + i);
    for (u32 i = 0; i < chunk.count; i++) {
        const Quadword* const billboard = chunk.first + i * billboardSize;
        packet[1] = billboard[1];
        if (placer.place(billboard, packet + 3))
            unit.kick(packet, u32(std::size(packet)));
    }
}

}  // namespace corvanta::vu
