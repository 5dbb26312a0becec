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

void USBMouse::Update() {
    hid::MouseReport report;
    status = hid::readMouse(handle, report);
    previousButtons = buttons;
    buttons = report.buttons;
    dx = report.x;
    dy = report.y;
    wheel = report.wheel;
}

}  // namespace corvanta
