#include "render/vu/programs.h"
#include "render/vu/shading.h"
#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

// A vertex is its position, colour and texture coordinates, and in some modes a normal.
struct Mode {
    u32 vertexSize;
    bool lit = false;
    bool tinted = false;
    bool texturedByDirection = false;  // from the fourth quadword
};
constexpr Mode modes[] = {
    {.vertexSize = 3},
    {.vertexSize = 4, .lit = true},
    {.vertexSize = 4, .texturedByDirection = true},
    {.vertexSize = 4},
    {.vertexSize = 3, .tinted = true},
    {.vertexSize = 4, .lit = true, .tinted = true},
    {.vertexSize = 4, .tinted = true},
};

template <int number>
class ModelShading : public PlainShading {
public:
    static constexpr Mode mode = modes[number];
    static constexpr u32 vertexSize = mode.vertexSize;

    ModelShading(const Vu1& unit, const Records&) : lighting(unit), tintColour(load(unit.memory[tint])) {}

    void shade(const Quadword* source, Vertex& vertex) const {
        if constexpr (mode.lit)
            vertex.colour = lighting.light(vertex.colour, load(source[3]));
        if constexpr (mode.tinted)
            vertex.colour = _mm_min_ps(_mm_mul_ps(vertex.colour, tintColour), _mm_set1_ps(255));
        if constexpr (mode.texturedByDirection)
            vertex.texture = roundMapPlace(load(source[3]));
    }

private:
    Lighting lighting;
    __m128 tintColour;
};

}  // namespace

void drawModelChunk(Vu1& unit, Loop loop) {
    runVertexLoopOfMode<ModelShading<0>, ModelShading<1>, ModelShading<2>, ModelShading<3>, ModelShading<4>,
                        ModelShading<5>, ModelShading<6>>(unit, loop);
}

void drawLineChunk(Vu1& unit, Loop loop) { runVertexLoop<ModelShading<0>>(unit, loop); }

}  // namespace corvanta::vu
