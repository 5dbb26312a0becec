#include <algorithm>
#include <bit>

#include "render/vu/programs.h"
#include "render/vu/shading.h"
#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

// Phong highlight, as the vertex's alpha: its red, times the power of the cosine between the reflected view
// and the light.
template <bool ownNormals>
class SpecularShading : public PlainShading {
public:
    static constexpr u32 vertexSize = ownNormals ? 4 : 3;

    SpecularShading(const Vu1& unit, const Records&)
        : parameters(parametersAt<SpecularParameters>(unit, specularParameters)) {}

    void shade(const Quadword* source, Vertex& vertex) const {
        const __m128 normal = load(ownNormals ? source[3] : parameters.surfaceNormal);
        const __m128 toEye = normalise3(_mm_sub_ps(load(parameters.eyePoint), vertex.position));
        const f32 cosine = _mm_cvtss_f32(dot3(reflect(toEye, normal), load(parameters.lightDirection)));
        Quadword colour;
        store(colour, vertex.colour);
        colour.real[3] = raise(cosine) * colour.real[0];
        vertex.colour = load(colour);
    }

private:
    // The bits of a float are nearly its logarithm, so a power is a product of them. The result is 0 to 1.
    f32 raise(f32 base) const {
        if (!(base > 0))
            return 0;
        const f32 bits = f32(std::bit_cast<i32>(base)) * parameters.power.real[0] + parameters.power.real[1];
        return std::bit_cast<f32>(std::clamp(platform::truncToInt(bits), 0, std::bit_cast<i32>(1.0f)));
    }

    const SpecularParameters& parameters;
};

}  // namespace

void drawSpecularChunk(Vu1& unit, Loop loop) {
    runVertexLoopOfMode<SpecularShading<true>, SpecularShading<false>>(unit, loop);
}

}  // namespace corvanta::vu
