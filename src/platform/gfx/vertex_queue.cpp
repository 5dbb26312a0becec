#include "platform/gfx/vertex_queue.h"

#include <algorithm>
#include <bit>

#include "platform/gfx/blind.h"
#include "platform/gfx/gs_registers.h"
#include "platform/gfx/raster/raster.h"

namespace platform::gs {
namespace {

struct PrimitiveType {
    raster::Primitive primitive;
    u32 needed;  // vertices
    u32 kept;    // of them, for the next primitive
};
using enum raster::Primitive;
constexpr u32 fan = 5, noPrimitive = 7;
constexpr PrimitiveType types[8] = {{Point, 1, 0},    {Line, 2, 0},     {Line, 2, 1},   {Triangle, 3, 0},
                                    {Triangle, 3, 2}, {Triangle, 3, 2}, {Sprite, 2, 0}, {Point, 1, 0}};

// The queue moves through its room, so that a strip's vertices need no copying.
constexpr u32 room = 96;
constinit Vertex vertices[room] = {};

struct Queue {
    u32 type = 0;
    u32 first = 0, held = 0;

    Vertex& next() const { return vertices[first + held]; }

    // The next vertex is complete.
    void enter(bool completes) {
        const PrimitiveType& present = types[type];
        if (++held < present.needed)
            return;
        if (completes && type != noPrimitive && !graphics::blind)
            raster::draw(drawState(), present.primitive, vertices + first);
        if (type == fan) {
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

inline void unpack(const Quadword* packed, Vertex& v) {
    const u32 *const colour = packed[1].word, *const place = packed[2].word;
    v.x = u16(place[0]);
    v.y = u16(place[1]);
    v.z = place[2] >> 4 & 0xFFFFFF;
    v.r = u8(colour[0]);
    v.g = u8(colour[1]);
    v.b = u8(colour[2]);
    v.a = u8(colour[3]);
    v.fog = u8(place[3] >> 4);
    v.s = packed[0].real[0];
    v.t = packed[0].real[1];
    v.q = packed[0].real[2];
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
    Queue present = queue;  // stays in registers
    for (const Quadword* const end = data + 3 * count; data < end; data += 3) {
        Vertex& v = present.next();
        unpack(data, v);
        v.u = latest.u;
        v.v = latest.v;
        present.enter(!(data[2].word[3] >> 15 & 1));
    }
    queue = present;
    unpack(data - 3, latest);
}

}  // namespace platform::gs
