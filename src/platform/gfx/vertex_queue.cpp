#include "platform/gfx/vertex_queue.h"

#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstring>

#include "platform/gfx/blind.h"
#include "platform/gfx/gs_registers.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gs_values.h"

namespace platform::gs {
namespace {

struct PrimitiveType {
    raster::Primitive primitive;
    u32 needed;  // vertices
    u32 kept;    // of them, for the next primitive
};
using enum raster::Primitive;
constexpr u32 noPrimitive = 7;
constexpr PrimitiveType types[8] = {{Point, 1, 0},    {Line, 2, 0},     {Line, 2, 1},   {Triangle, 3, 0},
                                    {Triangle, 3, 2}, {Triangle, 3, 2}, {Sprite, 2, 0}, {Point, 1, 0}};

// The queue moves through its room, so that a strip's vertices need no copying.
constexpr u32 room = 96;
constinit Vertex vertices[room] = {};

struct Queue {
    u32 type = 0;
    u32 first = 0, held = 0;

    Vertex& next() const { return vertices[first + held]; }

    // Adds the vertex that is in next(). Draws the primitive that it completes, unless `completes` is false.
    void enter(bool completes) {
        const PrimitiveType& present = types[type];
        if (++held < present.needed)
            return;
        if (completes && type != noPrimitive && !graphics::blind)
            raster::draw(drawState(), present.primitive, vertices + first);
        if (type == triangleFan) {
            vertices[first + 1] = vertices[first + 2];
        } else {
            first += present.needed - present.kept;
            if (first + 3 > room) {
                std::copy_n(vertices + first, present.kept, vertices);
                first = 0;
            }
        }
        held = present.kept;
    }
};
constinit Queue queue;

constinit Vertex latest = {};  // colour, fog and texture coordinates for the next vertex

// Unpacks ST, RGBAQ and XYZF2; U and V are the latest ones.
inline void unpack(const Quadword* packed, Vertex& v) {
    static_assert(sizeof v == 32 && offsetof(Vertex, r) == 8 && offsetof(Vertex, fog) == 12 &&
                  offsetof(Vertex, s) == 16);
    const auto load = [&](int i) { return _mm_load_si128(reinterpret_cast<const __m128i*>(packed + i)); };
    const __m128i channels = _mm_packs_epi32(load(1) & _mm_set1_epi32(255), _mm_setzero_si128());
    const __m128i place = _mm_shufflelo_epi16(load(2), _MM_SHUFFLE(2, 0, 2, 0));
    const __m128i depthAndFog = _mm_srli_epi32(load(2), 4) & _mm_set_epi32(255, 0xFFFFFF, 0, 0);
    const __m128i placeAndColour = _mm_unpacklo_epi32(place, _mm_packus_epi16(channels, channels));
    const __m128i texel = _mm_slli_si128(_mm_loadu_si32(&latest.u), 12);
    __m128i* const to = reinterpret_cast<__m128i*>(&v);
    _mm_storeu_si128(to, _mm_unpacklo_epi32(placeAndColour, _mm_unpackhi_epi64(depthAndFog, depthAndFog)));
    _mm_storeu_si128(to + 1, (load(0) & _mm_set_epi32(0, -1, -1, -1)) | texel);
}

bool completes(const Quadword* packed) { return !(packed[2].word[3] >> 15 & 1); }

// Nearly all triangles come in strips, which the rasteriser takes in long pieces.
void enterStrip(const Quadword* data, u32 count) {
    constexpr u32 longest = 64;  // vertices of a piece
    static_assert(longest <= room);
    while (count > 0) {
        std::memmove(vertices, vertices + queue.first, 2 * sizeof(Vertex));
        const u32 end = std::min(queue.held + count, longest);
        u64 lastCorners = 0;
        for (u32 i = queue.held; i < end; i++, data += 3) {
            unpack(data, vertices[i]);
            lastCorners |= u64(completes(data)) << i;
        }
        count -= end - queue.held;
        queue.held = std::min(end, 2u);
        queue.first = end - queue.held;
        if (!graphics::blind)
            raster::drawStrip(drawState(), vertices, lastCorners >> 2);
    }
}

}  // namespace

void startPrimitives(u32 type) { queue = {type}; }

void takeColour(u64 rgbaq) {
    latest.r = u8(rgbaq);
    latest.g = u8(rgbaq >> 8);
    latest.b = u8(rgbaq >> 16);
    latest.a = u8(rgbaq >> 24);
    latest.q = std::bit_cast<f32>(u32(rgbaq >> 32));
}

void takeTexture(u64 st) {
    latest.s = std::bit_cast<f32>(u32(st));
    latest.t = std::bit_cast<f32>(u32(st >> 32));
}

void takeTexel(u64 uv) {
    latest.u = uv & 0x3FFF;
    latest.v = uv >> 16 & 0x3FFF;
}

void enterVertex(u64 xyz, bool completes) {
    Vertex& v = queue.next();
    v = latest;
    v.x = u16(xyz);
    v.y = u16(xyz >> 16);
    v.z = u32(xyz >> 32);
    queue.enter(completes);
}

void enterFoggedVertex(u64 xyzf, bool completes) {
    latest.fog = u8(xyzf >> 56);
    enterVertex(xyzf & 0x00FFFFFFFFFFFFFF, completes);
}

void enterPackedVertices(const Quadword* data, u32 count) {
    if (queue.type == triangleStrip) {
        enterStrip(data, count);
    } else {
        for (u32 i = 0; i < count; i++) {
            unpack(data + 3 * i, queue.next());
            queue.enter(completes(data + 3 * i));
        }
    }
    unpack(data + 3 * (count - 1), latest);
}

}  // namespace platform::gs
