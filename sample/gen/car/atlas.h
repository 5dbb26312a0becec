#pragma once

#include <string_view>

#include "sample/gen/car/mesh.h"

// Where the surfaces of the car lie in its livery. Surfaces that bear writing have a place for each side.
namespace corvanta::samplegen::atlas {

constexpr Chart podRight{0, 0, 344, 80}, podLeft{0, 80, 344, 80}, podTop{300, 288, 212, 56};
constexpr Chart podFront{436, 144, 28, 16};
constexpr Chart rearPlateRight{344, 0, 84, 100}, rearPlateLeft{428, 0, 84, 100};
constexpr Chart frontPlateRight{344, 100, 84, 44}, frontPlateLeft{428, 100, 84, 44};
constexpr Chart mirror{344, 144, 16, 16}, mirrorGlass{360, 144, 12, 16}, winglet{372, 144, 18, 16},
    wingletPlate{390, 144, 18, 16}, cameraPod{408, 144, 28, 16};
constexpr Chart airBoxFront{464, 144, 20, 16}, chimney{484, 144, 12, 16}, innerPlate{496, 144, 16, 16};
constexpr Chart coverRight{0, 160, 300, 92}, coverLeft{0, 252, 300, 92}, shoulder{424, 480, 88, 32};
constexpr Chart rearMain{300, 160, 212, 30}, rearFlap{300, 190, 212, 12}, rearFlapBack{300, 202, 212, 30};
constexpr Chart rearLower{328, 480, 56, 32}, cockpitRim{384, 480, 40, 32};
constexpr Chart frontWing{300, 232, 212, 56}, frontFlap{0, 490, 228, 22}, pylon{228, 490, 36, 22};
constexpr Chart noseTopRight{0, 416, 264, -36}, noseTopLeft{0, 344, 264, 36};
constexpr Chart noseSide{0, 416, 264, 50}, noseBottom{0, 466, 264, 24};
constexpr Chart tubSide{264, 344, 248, 56}, tubTop{264, 400, 248, 80}, deflector{264, 480, 64, 32};

// The share of the tyre's profile that a sidewall's picture shows. The profile goes from 0 at one rim to 1 at
// the other.
constexpr f32 sidewallProfile = 0.36f;

// The names under which tables paint the surfaces.
struct Area {
    std::string_view name;
    Chart chart;
};
constexpr Area areas[] = {
    {"pod", podRight},
    {"pod", podLeft},
    {"podtop", podTop},
    {"podfront", podFront},
    {"rearplate", rearPlateRight},
    {"rearplate", rearPlateLeft},
    {"frontplate", frontPlateRight},
    {"frontplate", frontPlateLeft},
    {"mirror", mirror},
    {"glass", mirrorGlass},
    {"winglet", winglet},
    {"winglet", wingletPlate},
    {"camera", cameraPod},
    {"airbox", airBoxFront},
    {"chimney", chimney},
    {"innerplate", innerPlate},
    {"cover", coverRight},
    {"cover", coverLeft},
    {"shoulder", shoulder},
    {"rearmain", rearMain},
    {"rearflap", rearFlap},
    {"rearflapback", rearFlapBack},
    {"rearlower", rearLower},
    {"cockpit", cockpitRim},
    {"frontwing", frontWing},
    {"frontflap", frontFlap},
    {"pylon", pylon},
    {"nosetop", noseTopRight},
    {"nosetop", noseTopLeft},
    {"noseside", noseSide},
    {"nosebottom", noseBottom},
    {"tubside", tubSide},
    {"tubtop", tubTop},
    {"deflector", deflector},
};

// The one colour in the middle of a chart. It is for thin edges and their backs, which would sparkle in any
// other.
constexpr Chart spot(Chart chart) { return {chart.x + chart.width / 2, chart.y + chart.height / 2}; }

// A chart's place in the picture, for a skin with other ranges.
constexpr Chart over(Chart chart, f32 u0, f32 u1, f32 v0, f32 v1) {
    return {chart.x, chart.y, chart.width, chart.height, u0, u1, v0, v1};
}

}  // namespace corvanta::samplegen::atlas
