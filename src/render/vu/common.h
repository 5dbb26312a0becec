#pragma once

#include <span>

#include "platform/vu1.h"

// What the programs of the vector unit have in common.
namespace corvanta::vu {

using platform::Vu1;

// Quadwords of the unit's memory that shaders fill, or that tell one call what the last one chose.
enum Place : u32 {
    objectMatrix = 0,
    screenMatrix = 8,  // from the world to the screen, times the screen's scale
    screenOffset = 12,
    screenScale = 13,
    screenScaleInverse = 14,
    textureLevels = 17,    // integers: -, the view's share in K, the least and the greatest K
    lightDirections = 19,  // a column for each light, and the ambient colour
    lightColours = 23,
    vertexLoop = 27,  // x: its entry
    tint = 28,
    chunkTag = 29,
    polygonTag = 30,  // the same for triangles cut out of the chunk
};

// Entries below 10 are the same in all programs. False: the entry is one of the program's own.
bool callCommonEntry(Vu1& unit, u32 entry);

// The loop that vertex chunks run through. Entries are listed as in the catalogue.
void selectLoop(Vu1& unit, std::span<const u16> entries, u32 entry);
struct Loop {
    int mode;  // -1: none is selected
    bool clips;
};
Loop selectedLoop(const Vu1& unit, std::span<const u16> entries);

}  // namespace corvanta::vu
