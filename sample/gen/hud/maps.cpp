#include <algorithm>

#include "sample/gen/circuit/map_frame.h"
#include "sample/gen/hud/maps.h"
#include "sample/gen/hud/painting.h"

namespace corvanta::samplegen {
namespace {

// A white band with a dark rim, red at the finish line. The width is in texels.
Picture drawMap(const CentreLine& line, int side, f32 roadWidth) {
    constexpr f32 rimWidth = 1.1f, rimOpacity = 0.75f, finishLength = 0.9f;  // texels
    const f32 metresPerTexel = f32(MapFrame::metresPerUnit * MapFrame::side) / f32(side);

    struct Nearest {
        f32 distance = 1000;  // texels
        f64 station = 0;
    };
    std::vector<Nearest> nearest(size_t(side * side));
    const int reach = int(roadWidth / 2 + rimWidth) + 2;
    for (f64 station = 0; station < line.length(); station += 1) {
        const Place place = line.at(station);
        const f32 x =
            f32(place.x + (MapFrame::shiftX + MapFrame::side / 2) * MapFrame::metresPerUnit) / metresPerTexel;
        const f32 y = f32(-place.z + (MapFrame::shiftY + MapFrame::side / 2) * MapFrame::metresPerUnit) /
                      metresPerTexel;
        for (int row = std::max(int(y) - reach, 0); row <= std::min(int(y) + reach, side - 1); row++)
            for (int column = std::max(int(x) - reach, 0); column <= std::min(int(x) + reach, side - 1);
                 column++) {
                Nearest& texel = nearest[size_t(row * side + column)];
                if (const f32 distance = std::hypot(f32(column) + 0.5f - x, f32(row) + 0.5f - y);
                    distance < texel.distance)
                    texel = {distance, station};
            }
    }

    Picture map(side, side);
    for (size_t i = 0; i < nearest.size(); i++) {
        const auto within = [&](f32 edge) {
            return std::clamp(edge - nearest[i].distance + 0.5f, 0.0f, 1.0f);
        };
        const bool atFinish =
            std::min(nearest[i].station, line.length() - nearest[i].station) < finishLength * metresPerTexel;
        const Colour rim{0.03f, 0.05f, 0.09f, rimOpacity * within(roadWidth / 2 + rimWidth)};
        map.pixels[i] =
            mix(rim, atFinish ? Colour{0.9f, 0.1f, 0.1f} : Colour{1, 1, 1}, within(roadWidth / 2));
    }
    return map;
}

}  // namespace

void drawCircuitMaps(const CentreLine& line, const std::string& folder) {
    writeTexture(folder + "/maplarge.mip", drawMap(line, 256, 3), Levels::One);
    writeTexture(folder + "/mapsmall.mip", drawMap(line, 128, 3), Levels::One);
}

}  // namespace corvanta::samplegen
