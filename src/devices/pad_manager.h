#pragma once

#include <memory>

#include "devices/polled_device.h"

namespace corvanta {

class PadPort;

// Finds, sets up and reads the controllers of both ports, one step a frame, and makes an input
// device for each: "pad(0/0)" and "pad(1/0)".
class PadManager : public PolledDevice {
public:
    explicit PadManager(int optionBits);
    ~PadManager() override;

    void Poll() override;
    String GetName() const override { return "Pads"; }

private:
    std::unique_ptr<PadPort> ports[2];
};

}  // namespace corvanta
