#pragma once

#include <array>
#include <deque>
#include <vector>

#include "sample/gen/scenery/materials.h"

namespace corvanta::samplegen::park {

constexpr v4f upwards{0, 1, 0, 0};

enum class Lighting : u8 {
    Solid,    // by its normals and by what shades it; it casts shadows
    Foliage,  // softly, by its normals alone; it casts shadows
    Open,     // by its normals alone
    None,     // its tint is its colour
};

struct Corner {
    v4f place;
    Point uv;
    Colour tint{1, 1, 1, 1};  // up to 2; with the light once that is baked
    v4f normal = upwards;
};

// Two triangles, seen from both sides. A face whose lower edge is the upper one of the face before continues
// its strip.
struct Face {
    Material material;
    u16 detail;
    Lighting lighting;
    std::array<Corner, 4> corners;  // lower left, lower right, upper left, upper right

    v4f middle() const {
        return (corners[0].place + corners[1].place + corners[2].place + corners[3].place) * 0.25f;
    }
};

// A landscape before it is cut into packets.
struct Scene {
    const Look& look(Material material) const { return looks[size_t(material)]; }
    void add(Material material, Lighting lighting, const std::array<Corner, 4>& corners) {
        faces.push_back({material, look(material).detail, lighting, corners});
    }

    Material named(const Row& row, const std::string& column) const;  // throws when there is no such look
    void paintLooks();                                                // those that some face shows

    std::vector<Look> looks;
    std::deque<Face> faces = {};
    std::vector<CrowdBlock::Rows> crowds = {};
};

}  // namespace corvanta::samplegen::park
