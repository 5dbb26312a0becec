#pragma once

#include <memory>

#include "cameras/overlay_screen.h"

namespace corvanta {

class ReplayDirector;

// The screen for one of a player's states; null for a state without one.
std::unique_ptr<OverlayScreen> OverlayScreenFactory(ReplayDirector& director, HString overlayId,
                                                    int viewIndex, bool splitScreen);

}  // namespace corvanta
