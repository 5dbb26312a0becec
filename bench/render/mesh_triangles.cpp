#include "bench/render/mesh_triangles.h"

#include <algorithm>

#include "platform/vu1.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/shaders/shader.h"
#include "tests/support/packets.h"

namespace corvanta {

namespace {

constexpr u32 program = 5;
constexpr u16 entries[] = {10, 11, 12, 13};
constexpr f32 completesNothing = 2048;  // a vertex with at least this fog value completes no triangle

MeshTriangles* taker;
u32 vertexQuadwords;

// Adds a chunk of vertices, which form strips.
void take(platform::Vu1& unit) {
    const u64 tag = unit.in(0).half[0];
    const u32 count = tag & 0x7FFF, first = u32(taker->vertices.size());
    taker->blended = tag >> 53 & 1;
    for (u32 i = 0; i < count; ++i) {
        const u32 at = 4 + i * vertexQuadwords;
        const f32(&position)[4] = unit.in(at).real, (&st)[4] = unit.in(at + 2).real;
        MeshVertex& vertex = taker->vertices.emplace_back();
        std::copy_n(position, 3, vertex.position);
        std::copy_n(unit.in(at + 1).word, 4, vertex.colour);
        std::copy_n(st, 2, vertex.texCoords);
        if (vertexQuadwords == 4)
            std::copy_n(unit.in(at + 3).real, 3, vertex.normal);
        if (i >= 2 && position[3] < completesNothing)
            taker->indices.insert(taker->indices.end(), {first + i - 2, first + i - 1, first + i});
    }
}

// A shader that draws nothing and keeps all vertices.
struct TakingShader : Shader {
    TakingShader() : Shader("TakingShader", upload(), entries) {}

    static const Quadword* upload() {
        static platform::testing::PacketMemory packet(8);
        platform::registerVu1Program({program, [](platform::Vu1&, u32) {}, take});
        platform::writeVu1Upload(packet.start, program, 1);
        return packet.start;
    }
};

}  // namespace

void MeshTriangles::Add(const void* packet, bool withNormals) {
    static TakingShader* const shader = new TakingShader;
    taker = this;
    vertexQuadwords = withNormals ? 4 : 3;
    Shader::Use(*shader);
    EmitPacket(*shader, packet);
    RenderState::FlushChain();
    Shader::Use(GetDefaultShader());
}

}  // namespace corvanta
