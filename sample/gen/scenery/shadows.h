#pragma once

#include <vector>

#include "sample/gen/scenery/scene.h"

namespace corvanta::samplegen::park {

// What a scene holds back of light that comes from one direction. Its triangles are laid along that direction
// onto the map, and sorted into squares there.
class Shadows {
public:
    enum class Casters { Solids, All };

    Shadows(const Scene& scene, v4f towardsLight, Casters which);

    f32 lightAt(v4f place) const;  // 0 to 1

    const v4f direction;  // towards the light

private:
    // Shares of the way along its two edges are linear in the place on the map.
    struct Caster {
        Point origin, toFirst, toSecond;
        const Corner* corners;  // three
        const Picture* holes;   // null without any
    };

    Point onMap(v4f place) const;
    void add(const Corner* corners, const Picture* holes, std::vector<std::pair<u32, u32>>& entries);

    std::vector<Caster> casters;
    std::vector<u32> firstOfSquare;  // in `bySquare`
    std::vector<u32> bySquare;       // casters
};

}  // namespace corvanta::samplegen::park
