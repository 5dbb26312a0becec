#pragma once

#include "platform/types.h"

// The programs of the vector unit, one for each shader.
namespace corvanta::vu {

enum class Program {
    Default,
    Line,
    Billboard,
    Spherical,
    Raindrop,
    Skin,
    Specular,
    Crowd,
    EnvMap,
    Shadow,
};
constexpr int programCount = 10;

// The packet that selects a program: chains call it.
const Quadword* uploadPacket(Program program);

// Entries in instruction units. A mode has four: set-up and vertex loop, then the same with clipping.
constexpr u16 defaultEntries[] = {
    650,  652,  720,  722,   // colours as they are
    1112, 1114, 1206, 1208,  // lit
    1496, 1498, 1567, 1569,  // textured by a direction
    881,  883,  951,  953,   // as the first, for vertices with normals
    757,  759,  833,  835,   // tinted
    1301, 1303, 1398, 1400,  // lit and tinted
    988,  990,  1064, 1066,  // tinted, for vertices with normals
};
constexpr u16 lineEntries[] = {590, 592, 683, 685, 701, 703, 810, 812};
constexpr u16 billboardEntries[] = {96, 98, 169, 171, 254, 256, 337, 339};

}  // namespace corvanta::vu
