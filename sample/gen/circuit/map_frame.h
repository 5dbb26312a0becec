#pragma once

namespace corvanta::samplegen {

// How circuits lie on their maps: x to the right and z up, in units that count from the picture's middle.
struct MapFrame {
    static constexpr int side = 512;  // units
    static constexpr int metresPerUnit = 4;
    static constexpr int shiftX = -134, shiftY = 139;  // of the world's origin
    static constexpr int middleX = -shiftX * metresPerUnit, middleZ = shiftY * metresPerUnit;  // metres
};

}  // namespace corvanta::samplegen
