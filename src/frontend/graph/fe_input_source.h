#pragma once

#include <optional>

#include "devices/input_device.h"

namespace corvanta {

// What the menus read of a controller. Either each controller has a port of its own, or all are merged into
// the first port.
struct FEControllerReading {
    u32 buttons = 0;
    f32 analog[buttonCount] = {};
    f32 axes[4] = {};
};

// The devices that a player can have, in the order of the scripts' constants pad1 to wheel2.
constexpr const char* portDevices[] = {"pad(0/0)", "pad(1/0)", "wheel(0/0)", "wheel(1/0)"};
constexpr int frontendPorts = int(std::size(portDevices));

std::optional<FEControllerReading> readFrontendPort(int port);  // nothing while the port is empty

HString lastPressedController();  // noName before the first press

void selectInputSource(bool merged);
bool isSuperInputSource();

}  // namespace corvanta
