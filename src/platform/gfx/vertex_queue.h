#pragma once

#include "platform/types.h"

// Collects vertices and hands the primitives that they complete to the rasteriser.
namespace platform::gs {

void startPrimitives(u32 type);  // PRIM was written: the queue is empty
void takeColour(u64 rgbaq);
void takeTexture(u64 st);
void takeTexel(u64 uv);
void enterVertex(u64 xyz, bool completes);  // false: no primitive is drawn at this vertex
void enterFoggedVertex(u64 xyzf, bool completes);

// Vertices of three quadwords each: ST, RGBAQ, XYZF2.
constexpr u32 packedVertex = 0x412;
void enterPackedVertices(const Quadword* data, u32 vertices);

}  // namespace platform::gs
