#pragma once

#include <memory>

#include "devices/pointer_device.h"
#include "platform/hid.h"

namespace corvanta {

// A mouse on one of the console's USB sockets.
class USBMouse : public PointerDevice {
public:
    explicit USBMouse(i32 deviceHandle);
    ~USBMouse() override;

    static std::unique_ptr<USBMouse> Open(int index);  // null when none waits there
    static bool MayBeWaiting() { return platform::hid::mouseHint(); }
    void Update();  // after a failed read nothing is pressed

    platform::hid::Status status = platform::hid::Status::Ok;  // of the last read

private:
    const i32 handle;
};

}  // namespace corvanta
