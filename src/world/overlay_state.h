#pragma once

#include <algorithm>

#include "core/text/string_ref.h"

namespace corvanta {

// Which screen a view shows over its picture, as the player's state machine publishes it.
struct OverlayState {
    HString key = noName;  // of the state's name
    f32 fade = 0;          // 0 to 1
    f32 time = 0;          // s since the state began
};
static_assert(sizeof(OverlayState) == 12);

// The states that a player's machine knows, published under his name plus ".overlaylist".
struct OverlayList {
    static constexpr int maxStates = 48;

    OverlayList() { std::ranges::fill(keys, noName); }

    HString keys[maxStates];  // in the order in which they were added
    i32 count = 0;
};
static_assert(sizeof(OverlayList) == 196);

}  // namespace corvanta
