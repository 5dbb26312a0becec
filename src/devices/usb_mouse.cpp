#include "devices/usb_mouse.h"

#include "platform/hid.h"

namespace corvanta {

namespace hid = platform::hid;

USBMouse::USBMouse(i32 deviceHandle)
    : PointerDevice(String("USB (", dec(hid::mousePort), ")")), handle(deviceHandle) {}

USBMouse::~USBMouse() { hid::closeMouse(handle); }

std::unique_ptr<USBMouse> USBMouse::Open(int index) {
    const i32 handle = hid::openMouse(index);
    return handle < 0 ? nullptr : std::make_unique<USBMouse>(handle);
}

bool USBMouse::Update() {
    hid::MouseReport report;
    if (!hid::readMouse(handle, report))
        return false;
    previousButtons = buttons;
    buttons = report.buttons;
    dx = report.x;
    dy = report.y;
    wheel = report.wheel;
    return true;
}

}  // namespace corvanta
