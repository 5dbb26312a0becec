#pragma once

#include "devices/pad_port.h"
#include "devices/polled_device.h"

namespace corvanta {

// Finds, sets up and reads the controllers of both ports, one step a frame, and makes an input
// device for each: "pad(0/0)" and "pad(1/0)".
class PadManager : public PolledDevice {
public:
    PadManager();
    ~PadManager() override;

    void Poll() override;
    String GetName() const override { return "Pads"; }

private:
    PadPort ports[2] = {PadPort(0), PadPort(1)};
};

}  // namespace corvanta
