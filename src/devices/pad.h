#pragma once

#include "devices/input_device.h"

namespace corvanta {

class PadPort;

// The game's access to a pad's motors.
struct PadVibration {
    PadPort& port;
};

// A controller on one of the console's ports. Its axes are left stick x, y and right stick x, y, each
// -1 to 1. A digital pad has neither axes nor analogue values.
class Pad : public InputDevice {
public:
    enum Type { digital = 4, analogue = 7 };  // as the controller names its data

    Pad(StringRef identifier, Type dataType, PadPort& owner);

    PadVibration* GetVibration() override;

    bool Read(i32 portNumber, i32 slot);  // false when the controller sends other data

private:
    const Type type;
    PadPort& port;
};

}  // namespace corvanta
