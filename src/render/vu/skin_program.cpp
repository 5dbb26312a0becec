#include <algorithm>

#include "render/vu/programs.h"
#include "render/vu/shading.h"
#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

enum class Body { Bent, Rigid };
enum class Surface { Lit, Mirroring };

// A vertex is its position, colour, texture coordinates and normal. A bent vertex follows two bones: their
// offsets are in z and w of the texture coordinates, the position and normal for the second bone come after
// all vertices, and each bone's weight is in the w of its normal.
template <Body body, Surface surface>
class SkinShading : public PlainShading {
public:
    static constexpr u32 vertexSize = 4, extraSize = body == Body::Bent ? 2 : 0;

    SkinShading(const Vu1& unit, const Records& vertices)
        : bones(unit.memory + boneMatrices), chunk(vertices), lighting(unit), mirror(unit) {}

    void shade(const Quadword* source, Vertex& vertex) const {
        __m128 normal = load(source[3]);
        if constexpr (body == Body::Bent)
            bend(source, vertex.position, normal);
        if constexpr (surface == Surface::Lit) {
            vertex.colour = lighting.light(vertex.colour, normal);
            vertex.texture = _mm_movelh_ps(vertex.texture, _mm_set1_ps(1));
        } else {
            vertex.texture = mirror.texture(vertex.position, normal);
        }
    }

private:
    // Linear blend skinning.
    void bend(const Quadword* source, __m128& position, __m128& normal) const {
        const size_t number = (source - chunk.first) / vertexSize;
        const Quadword* const extra = chunk.first + chunk.count * vertexSize + number * extraSize;
        const __m128 otherPosition = load(extra[0]), otherNormal = load(extra[1]);
        const Rows first = boneAt(source[2].word[2]), second = boneAt(source[2].word[3]);
        const auto blend = [weight = spread<3>(normal), otherWeight = spread<3>(otherNormal)](__m128 a,
                                                                                              __m128 b) {
            return _mm_add_ps(_mm_mul_ps(a, weight), _mm_mul_ps(b, otherWeight));
        };
        position = blend(first.move(position), second.move(otherPosition));
        normal = blend(first.turn(normal), second.turn(otherNormal));
    }

    // Offsets come from files, and may be too large.
    Rows boneAt(u32 offset) const { return Rows::at(bones + std::min(offset, 4 * (maxBones - 1))); }

    const Quadword* bones;
    Records chunk;
    Lighting lighting;
    Mirror mirror;
};

}  // namespace

void drawSkinChunk(Vu1& unit, Loop loop) {
    runVertexLoopOfMode<SkinShading<Body::Bent, Surface::Lit>, SkinShading<Body::Bent, Surface::Mirroring>,
                        SkinShading<Body::Rigid, Surface::Lit>, SkinShading<Body::Rigid, Surface::Mirroring>>(
        unit, loop);
}

// Car paint reflects in the same way as a helmet.
void drawEnvMapChunk(Vu1& unit, Loop loop) {
    runVertexLoop<SkinShading<Body::Rigid, Surface::Mirroring>>(unit, loop);
}

}  // namespace corvanta::vu
