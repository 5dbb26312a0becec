#pragma once

#include <optional>

#include "core/maths/vector.h"
#include "effects/post/screen_area.h"
#include "effects/roster.h"

namespace corvanta {

// A band of trembling air that rises from a point, and faces every camera.
struct HazeSource : Listed<HazeSource> {
    // In the current target.
    struct Band {
        ScreenArea area;
        u32 depth;
    };

    std::optional<Band> BandIn(const Viewport& viewport) const;  // none when it is outside, or too faint
    void Draw(const Band& band) const;  // draws the bound texture with the registers in force

    v4f position{0, 0, 0, 1};
    f32 halfWidth = 0, height = 1;  // m
    f32 phase = 0;                  // of the noise, in its repeats
    f32 intensity = 1;              // 0 to 1
};

Roster<HazeSource>& HazeSources();

}  // namespace corvanta
