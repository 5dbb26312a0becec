#include "render/vu/programs.h"
#include "render/vu/shading.h"
#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

// Paraboloid projection: each point is pushed along the camera's axis by its distance, which halves its angle
// to that axis. A 90-degree lens then shows everything in front of the camera.
template <bool lit>
class SphericalShading : public PlainShading {
public:
    static constexpr u32 vertexSize = lit ? 4 : 3;
    static constexpr bool staysInObject = false;

    SphericalShading(const Vu1& unit, const Records&)
        : toWorld(Rows::at(unit.memory + objectMatrix)),
          toCamera(Rows::at(unit.memory + secondMatrix)),
          lighting(unit, sphericalLights) {}

    void shade(const Quadword* source, Vertex& vertex) const {
        const __m128 seen = toCamera.move(toWorld.move(vertex.position));
        vertex.position = _mm_add_ps(seen, _mm_mul_ps(length3(seen), _mm_setr_ps(0, 0, 1, 0)));
        if constexpr (lit)
            vertex.colour = lighting.light(vertex.colour, load(source[3]));
    }

private:
    Rows toWorld, toCamera;
    Lighting lighting;
};

}  // namespace

void drawSphericalChunk(Vu1& unit, Loop loop) {
    runVertexLoopOfMode<SphericalShading<false>, SphericalShading<true>>(unit, loop);
}

}  // namespace corvanta::vu
