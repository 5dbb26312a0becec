#include "effects/post/haze_source.h"

#include <bit>
#include <cmath>

#include "platform/numbers.h"

namespace corvanta {

Roster<HazeSource>& HazeSources() {
    static Roster<HazeSource> sources;
    return sources;
}

std::optional<HazeSource::Band> HazeSource::BandIn(const Viewport& viewport) const {
    constexpr f32 faintest = 1.0f / 256;
    constexpr f32 farthestPixel = 1500;  // from the target's corner, so that vertices can reach it
    if (!(intensity >= faintest) || viewport.IsClipped(position))
        return std::nullopt;

    f32 q;
    const v4f foot = viewport.ProjectToScreenQ(position, &q);
    const Matrix& m = viewport.viewProjScreen;
    const f32 across = std::abs(halfWidth * q) * (std::abs(m.r0.x) + std::abs(m.r1.x) + std::abs(m.r2.x));
    const f32 up = std::abs(height * q) * (std::abs(m.r0.y) + std::abs(m.r1.y) + std::abs(m.r2.y));
    const auto pixel = [&](f32 place, i32 side) {
        return platform::truncToInt(
            std::clamp(place - f32(gs::firstPlace(side) / 16), -farthestPixel, farthestPixel));
    };
    const i32 columns = viewport.target->width, rows = viewport.target->height;
    return Band{{pixel(foot.x - across, columns), pixel(foot.y - up, rows), pixel(foot.x + across, columns),
                 pixel(foot.y, rows)},
                platform::truncToUnsigned(foot.z)};
}

// Three rows of vertices: the haze is strongest half-way up.
void HazeSource::Draw(const Band& band) const {
    const ScreenArea& area = band.area;
    const f32 scrolled = platform::saturate(std::fmod(phase, 1.0f));
    const u32 peak = std::min(platform::truncToUnsigned(intensity * 128), 128u);
    GsChunkWriter writer;
    writer.Set(gs::PRIM, gs::triangleStrip | gs::gouraud | gs::textured | gs::blended);
    for (int row = 0; row < 3; row++) {
        const int y = area.bottom + (area.top - area.bottom) * row / 2;
        writer.Set(gs::RGBAQ, gs::rgbaq(0x808080 | (row == 1 ? peak : 0) << 24));
        for (const bool right : {false, true}) {
            writer.Set(gs::ST, gs::st(right, scrolled + f32(row) / 2));
            writer.Set(gs::XYZ2, ScreenArea::Corner(right ? area.right : area.left, y, band.depth));
        }
    }
}

}  // namespace corvanta
