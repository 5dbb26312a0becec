#pragma once

#include <optional>

#include "devices/input_device.h"

namespace corvanta {

// What the menus read of the controllers. Either each has a port of its own, or all are merged into the first
// port.
struct FEControllerReading {
    u32 buttons = 0;
    f32 analog[buttonCount] = {};
    f32 axes[4] = {};
};

constexpr int frontendPorts = 4;                                // two pads, two wheels
std::optional<FEControllerReading> readFrontendPort(int port);  // nothing while it is empty

void selectInputSource(bool merged);
bool isSuperInputSource();

}  // namespace corvanta
