#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Which screen a view shows over its picture, as the player's state machine publishes it.
struct OverlayState {
    HString key = noName;  // of the state's name
    f32 fade = 0;          // 0 to 1
    f32 time = 0;          // s since the state began
};
static_assert(sizeof(OverlayState) == 12);

}  // namespace corvanta
