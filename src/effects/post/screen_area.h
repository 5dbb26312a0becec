#pragma once

#include <algorithm>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/render_state.h"
#include "render/render_target.h"
#include "render/scene/viewport.h"

namespace corvanta {

// Pixels of the current target; right and bottom are exclusive.
struct ScreenArea {
    static ScreenArea Of(const Viewport& view) {
        return {view.x, view.y, view.x + view.width, view.y + view.height};
    }

    bool IsEmpty() const { return left >= right || top >= bottom; }
    ScreenArea Within(const ScreenArea& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }
    ScreenArea With(const ScreenArea& other) const {  // around both
        if (IsEmpty() || other.IsEmpty())
            return IsEmpty() ? other : *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }

    // Its corners, as the register of a vertex takes them.
    u64 FirstCorner(u32 depth = 0) const { return Corner(left, top, depth); }
    u64 LastCorner(u32 depth = 0) const { return Corner(right, bottom, depth); }
    static u64 Corner(int x, int y, u32 depth) {
        const RenderTarget& target = RenderState::CurrentTarget();
        return gs::xyz2(gs::firstPlace(target.width) + gs::fixed4(x),
                        gs::firstPlace(target.height) + gs::fixed4(y), depth);
    }

    int left = 0, top = 0, right = 0, bottom = 0;
};

}  // namespace corvanta
