#pragma once

#include <vector>

#include "core/maths/vector.h"
#include "core/text/string.h"

namespace corvanta {

// The contents of a ".lod" file: the geometry of a LodModel, ready to be drawn.
struct LodFile {
    struct Packet {
        v4f boundsMin, boundsMax;
        std::vector<Quadword> data;  // as a MeshBuilder leaves it
    };
    struct Part {
        String texture;  // empty for none
        u32 flags = 0;   // as in LodPart
        std::vector<Packet> packets;
    };
    struct Level {
        f32 distance = 0;  // metres from which the level is drawn
        std::vector<Part> parts;
    };
    std::vector<Level> levels;  // the finest first
};

std::string WriteLod(const LodFile& model);

}  // namespace corvanta
