#include "render/vu/default_program.h"

#include "render/vu/catalogue.h"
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
class Shading {
public:
    static constexpr Mode mode = modes[number];
    static constexpr u32 vertexSize = mode.vertexSize;

    explicit Shading(const Vu1& unit) : tintColour(load(unit.memory[tint])) {
        const Quadword *const directions = unit.memory + lightDirections, *const object = unit.memory;
        Rows lights;
        for (int i = 0; i < 4; i++) {
            lights.row[i] = load(directions[i]);
            colours.row[i] = load(unit.memory[lightColours + i]);
        }
        for (int i = 0; i < 3; i++)
            normalToLights.row[i] = lights.turn(load(object[i]));
        colours.row[3] = _mm_add_ps(colours.row[3], lights.row[3]);
    }

    void shade(const Quadword* source, Vertex& vertex) const {
        vertex.colour = loadIntegers(source[1]);
        if constexpr (mode.lit)
            vertex.colour = _mm_mul_ps(vertex.colour, light(load(source[3])));
        if constexpr (mode.tinted)
            vertex.colour = _mm_min_ps(_mm_mul_ps(vertex.colour, tintColour), _mm_set1_ps(255));
        if constexpr (mode.texturedByDirection) {
            const __m128 half = _mm_set1_ps(0.5f), direction = load(source[3]);
            const __m128 st = _mm_add_ps(_mm_mul_ps(direction, half), half);
            vertex.texture = _mm_shuffle_ps(st, _mm_set1_ps(1), _MM_SHUFFLE(0, 0, 2, 0));
        } else {
            vertex.texture = load(source[2]);
        }
    }

private:
    __m128 light(__m128 normal) const {
        const __m128 intensities = _mm_max_ps(normalToLights.turn(normal), _mm_setzero_ps());
        return _mm_min_ps(colours.move(intensities), _mm_set1_ps(1));
    }

    Rows normalToLights;  // an intensity for each light
    Rows colours;         // of the lights; the last row is the ambient light
    __m128 tintColour;
};

constexpr void (*loops[])(Vu1&, bool) = {
    runVertexLoop<Shading<0>>, runVertexLoop<Shading<1>>, runVertexLoop<Shading<2>>,
    runVertexLoop<Shading<3>>, runVertexLoop<Shading<4>>, runVertexLoop<Shading<5>>,
    runVertexLoop<Shading<6>>,
};

}  // namespace

void callDefaultProgram(Vu1& unit, u32 entry) {
    if (!callCommonEntry(unit, entry))
        selectLoop(unit, defaultEntries, entry);
}

void resumeDefaultProgram(Vu1& unit) {
    const Loop loop = selectedLoop(unit, defaultEntries);
    if (loop.mode >= 0)
        loops[loop.mode](unit, loop.clips);
}

}  // namespace corvanta::vu
