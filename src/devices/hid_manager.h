#pragma once

#include "devices/polled_device.h"

namespace corvanta {

// USB keyboards and mice. It finds none yet.
class HIDManager : public PolledDevice {
public:
    HIDManager(int /*maxKeyboards*/, int /*maxMice*/) {}

    void Poll() override {}
    String GetName() const override { return "HIDManager"; }
};

}  // namespace corvanta
