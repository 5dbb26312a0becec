#pragma once

#include "core/text/string.h"
#include "devices/device_heap.h"

namespace corvanta {

struct PadVibration;
struct WheelForceFeedback;

// Bit numbers of button words and places of analogue values.
enum Button {
    buttonSelect,
    buttonLeftStick,
    buttonRightStick,
    buttonStart,
    buttonUp,
    buttonRight,
    buttonDown,
    buttonLeft,
    buttonL2,
    buttonR2,
    buttonL1,
    buttonR1,
    buttonTriangle,
    buttonCircle,
    buttonCross,
    buttonSquare,
    buttonSpare,
    buttonCount
};

// A controller of the game: its readings, and a registry in which it is found by its identifier.
class InputDevice : public OnDeviceHeap {
public:
    InputDevice(StringRef kindName, StringRef identifier);
    virtual ~InputDevice();
    InputDevice(const InputDevice&) = delete;
    InputDevice& operator=(const InputDevice&) = delete;

    virtual PadVibration* GetVibration() { return nullptr; }
    virtual WheelForceFeedback* GetForceFeedback() { return nullptr; }

    bool JustPressed(Button button) const { return (buttons & ~previousButtons) >> button & 1; }

    static InputDevice* Find(HString id);  // null when absent
    static InputDevice* First();           // in the order of the identifiers' hashes modulo 193
    static InputDevice* Next(InputDevice* device);
    static int Count();

    u32 buttons = 0;  // held now
    u32 previousButtons = 0;
    i32 repeatCounter = 0;         // passes through 0 when a held button repeats
    f32 analog[buttonCount] = {};  // 0 to 1
    f32 axes[4] = {};
    const String name;  // kind, such as "Korvex 2"
    const String id;    // such as "pad(0/0)"

protected:
    void setButtons(u32 held);  // also updates the repeat counter
};

extern int g_buttonRepeatPeriod;  // polls from one repeat to the next
extern int g_buttonRepeatDelay;   // polls before the first one

}  // namespace corvanta
