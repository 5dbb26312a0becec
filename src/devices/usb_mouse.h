#pragma once

#include <memory>

#include "devices/pointer_device.h"

namespace corvanta {

// A mouse on one of the console's USB sockets.
class USBMouse : public PointerDevice {
public:
    explicit USBMouse(i32 deviceHandle);
    ~USBMouse() override;

    static std::unique_ptr<USBMouse> Open(int index);  // null when none waits there
    bool Update();                                     // false when it was pulled

private:
    const i32 handle;
};

}  // namespace corvanta
