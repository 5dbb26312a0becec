#include "render/vu/line_program.h"

#include "render/vu/catalogue.h"
#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

struct LineShading {
    static constexpr u32 vertexSize = 3;

    explicit LineShading(const Vu1&) {}

    void shade(const Quadword* source, Vertex& vertex) const {
        vertex.colour = loadIntegers(source[1]);
        vertex.texture = load(source[2]);
    }
};

}  // namespace

void callLineProgram(Vu1& unit, u32 entry) {
    if (!callCommonEntry(unit, entry))
        selectLoop(unit, lineEntries, entry);
}

void resumeLineProgram(Vu1& unit) {
    const Loop loop = selectedLoop(unit, lineEntries);
    if (loop.mode >= 0)
        runVertexLoop<LineShading>(unit, loop.clips);
}

}  // namespace corvanta::vu
