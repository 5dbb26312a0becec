#pragma once

#include <memory>

#include "devices/keyboard_device.h"

namespace corvanta {

// A keyboard on one of the console's USB sockets.
class USBKeyboard : public KeyboardDevice {
public:
    explicit USBKeyboard(i32 deviceHandle);
    ~USBKeyboard() override;

    static std::unique_ptr<USBKeyboard> Open(int index);  // null when none waits there
    bool Update();                                        // false when it was pulled

private:
    const i32 handle;
};

}  // namespace corvanta
