#pragma once

#include "render/vu/common.h"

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
const platform::Vu1Program& nativeProgram(Program program);  // the code that the unit runs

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
constexpr u16 billboardEntries[] = {
    96,  98,  169, 171,  // of any size
    254, 256, 337, 339,  // without the large ones
};
constexpr u16 sphericalEntries[] = {
    334, 336, 435, 437,  // colours as they are
    475, 477, 634, 636,  // lit
};
constexpr u16 raindropEntries[] = {59, 59, 59, 59};  // one loop, which needs no set-up
constexpr u16 skinEntries[] = {
    605,  607,  775,  777,   // bent by two bones, lit
    920,  922,  1083, 1085,  // bent, reflecting
    1274, 1276, 1368, 1370,  // rigid, lit
    1463, 1465, 1651, 1653,  // rigid, reflecting
};
constexpr u16 specularEntries[] = {
    596, 598, 716, 718,  // a normal for each vertex
    828, 830, 938, 940,  // one normal for all
};
constexpr u16 crowdEntries[] = {596, 598, 701, 703};
constexpr u16 envMapEntries[] = {620, 622, 808, 810};
constexpr u16 shadowEntries[] = {82, 84, 82, 84};

}  // namespace corvanta::vu
