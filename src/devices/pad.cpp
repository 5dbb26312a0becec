#include "devices/pad.h"

#include "devices/pad_port.h"
#include "platform/pads.h"

namespace corvanta {

Pad::Pad(StringRef identifier, Type dataType, PadPort& owner)
    : InputDevice(dataType == analogue ? "Korvex 2" : "Digital Controller", identifier),
      type(dataType),
      port(owner) {}

PadVibration* Pad::GetVibration() { return port.GetVibration(); }

// The data: a status, a byte with the type above the length, 16 button bits that are 0 when pressed; then,
// from an analogue pad, four stick positions and twelve pressures.
bool Pad::Read(i32 portNumber, i32 slot) {
    u8 data[32] = {};
    if (platform::pads::read(portNumber, slot, data) == 0 || data[1] >> 4 != type)
        return false;

    setButtons(u16(~(data[2] | data[3] << 8)));
    if (type == digital)
        return true;

    const auto stick = [&data](int at) { return f32(data[at] - 128) / 128; };
    axes[0] = stick(6);
    axes[1] = stick(7);
    axes[2] = stick(4);
    axes[3] = stick(5);

    constexpr Button pressures[] = {buttonRight,    buttonLeft,   buttonUp,    buttonDown,
                                    buttonTriangle, buttonCircle, buttonCross, buttonSquare,
                                    buttonL1,       buttonR1,     buttonL2,    buttonR2};
    const u8* pressure = &data[8];
    for (const Button button : pressures)
        analog[button] = *pressure++ / 255.0f;
    for (const Button button : {buttonSelect, buttonLeftStick, buttonRightStick, buttonStart})
        analog[button] = buttons >> button & 1;
    return true;
}

}  // namespace corvanta
