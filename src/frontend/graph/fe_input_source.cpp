#include "frontend/graph/fe_input_source.h"

#include <algorithm>
#include <cmath>

namespace corvanta {
namespace {

bool controllersAreMerged = false;
HString lastPressed = noName;

FEControllerReading readingOf(const InputDevice& device) {
    if (device.buttons)
        lastPressed = device.id.hash();
    FEControllerReading reading{.buttons = device.buttons};
    std::ranges::copy(device.analog, reading.analog);
    std::ranges::copy(device.axes, reading.axes);
    return reading;
}

// For each value the strongest of all controllers. A wheel's two pedals share the last axis.
FEControllerReading mergedReading() {
    FEControllerReading merged;
    for (InputDevice* device = InputDevice::First(); device; device = InputDevice::Next(device)) {
        FEControllerReading one = readingOf(*device);
        if (device->id.startsWith('w')) {
            one.axes[3] = std::clamp(2 * one.axes[2] - one.axes[3], -1.0f, 1.0f);
            one.axes[2] = 0;
        }
        merged.buttons |= one.buttons;
        for (int i = 0; i < buttonCount; i++)
            merged.analog[i] = std::max(merged.analog[i], one.analog[i]);
        for (size_t i = 0; i < std::size(one.axes); i++)
            if (std::abs(one.axes[i]) > std::abs(merged.axes[i]))
                merged.axes[i] = one.axes[i];
    }
    return merged;
}

}  // namespace

std::optional<FEControllerReading> readFrontendPort(int port) {
    if (controllersAreMerged)
        return port == 0 ? std::optional(mergedReading()) : std::nullopt;
    const InputDevice* const device = InputDevice::Find(StringRef(portDevices[port]).hash());
    return device ? std::optional(readingOf(*device)) : std::nullopt;
}

HString lastPressedController() { return lastPressed; }

void selectInputSource(bool merged) { controllersAreMerged = merged; }
bool isSuperInputSource() { return controllersAreMerged; }

}  // namespace corvanta
