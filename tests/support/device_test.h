#pragma once

#include <gtest/gtest.h>

#include "devices/input_device.h"
#include "devices/polled_device.h"
#include "platform/clock.h"
#include "platform/testing.h"

namespace corvanta {

// Polls devices frame by frame, 50 frames a second, while input scripts play them.
class DeviceTest : public ::testing::Test {
protected:
    DeviceTest() {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        platform::clock::setStandard(platform::clock::Standard::Pal);
    }

    static void poll(int frames = 1) {
        for (; frames > 0; --frames) {
            platform::clock::waitVBlank();
            PolledDevice::PollAll();
        }
    }

    // Lines of an input script that take effect in the next frame.
    static void input(const char* lines) { ASSERT_TRUE(platform::testing::runScript(lines)); }

    static InputDevice* found(const char* id) { return InputDevice::Find(StringRef(id).hash()); }
};

}  // namespace corvanta
