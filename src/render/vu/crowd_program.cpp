#include <algorithm>

#include "render/vu/programs.h"
#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

constexpr u32 maxFigures = 1024;  // of a block
constexpr u32 cellsEachWay = 4;   // of the texture
constexpr u32 figureCorners = 4;
constexpr u32 figuresAtOnce = maxChunkVertices / figureCorners;

// The figures of the block in the input buffer, which CrowdBlock describes.
class Stand {
public:
    explicit Stand(Vu1& unit)
        : screen(unit),
          inRow(std::min(unit.in(0).word[2], maxFigures)),
          figures(std::min(inRow * std::min(unit.in(0).word[3], maxFigures), maxFigures)),
          seed(unit.in(4).word[0]),
          origin(screen.transform(load(unit.in(1)))),
          along(screen.turn(load(unit.in(2)))),
          back(screen.turn(load(unit.in(3)))),
          up(screen.turn(_mm_setr_ps(0, unit.in(4).real[1], unit.in(4).real[2], 0))),
          colour(_mm_setr_ps(128, 128, 128, f32(unit.in(4).word[3] & 255))),
          cellSize(parametersAt<CrowdParameters>(unit, crowdParameters).cellSize) {}

    // In a strip's order: left foot, left top, right foot, right top.
    Vertex corner(u32 figure, u32 which) const {
        const u32 right = which / 2, top = which % 2;
        const u32 cell = scramble(seed, figure) % (cellsEachWay * cellsEachWay);
        const auto times = [](__m128 step, u32 count) { return _mm_mul_ps(step, _mm_set1_ps(f32(count))); };
        const __m128 foot =
            _mm_add_ps(_mm_add_ps(origin, times(back, figure / inRow)), times(along, figure % inRow + right));
        return {.position = _mm_add_ps(foot, times(up, top)),
                .texture = _mm_setr_ps(f32(cell % cellsEachWay + right) * cellSize.real[0],
                                       f32(cell / cellsEachWay + 1 - top) * cellSize.real[1], 1, 0),
                .colour = colour,
                .fog = _mm_set1_ps(right ? 0 : completesNothing)};
    }

    const Screen screen;
    const u32 inRow, figures;

private:
    const u32 seed;
    const __m128 origin, along, back, up;  // before the division by w
    const __m128 colour;
    const Quadword cellSize;
};

}  // namespace

// The last row comes first: the soft edge of a figure writes depth, and would hide those behind it.
void drawCrowdChunk(Vu1& unit, Loop loop) {
    const Stand stand(unit);
    for (u32 left = stand.figures; left > 0;) {
        const u32 count = std::min(left, figuresAtOnce);
        drawVertices(unit, loop, stand.screen, count * figureCorners,
                     [&](u32 i) { return stand.corner(left - 1 - i / figureCorners, i % figureCorners); });
        left -= count;
    }
}

}  // namespace corvanta::vu
