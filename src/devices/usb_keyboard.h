#pragma once

#include <memory>

#include "devices/keyboard_device.h"
#include "platform/hid.h"

namespace corvanta {

// A keyboard on one of the console's USB sockets.
class USBKeyboard : public KeyboardDevice {
public:
    explicit USBKeyboard(i32 deviceHandle);
    ~USBKeyboard() override;

    static std::unique_ptr<USBKeyboard> Open(int index);  // null when none waits there
    static bool MayBeWaiting() { return platform::hid::keyboardHint(); }
    void Update();  // after a failed read nothing is pressed

    platform::hid::Status status = platform::hid::Status::Ok;  // of the last read

private:
    const i32 handle;
};

}  // namespace corvanta
