#include "devices/usb_keyboard.h"

#include <algorithm>

namespace corvanta {

namespace hid = platform::hid;

USBKeyboard::USBKeyboard(i32 deviceHandle)
    : KeyboardDevice(String("USB (", dec(hid::keyboardPort), ")")), handle(deviceHandle) {
    events.reserve(std::size(hid::KeyReport().entries));
}

USBKeyboard::~USBKeyboard() { hid::closeKeyboard(handle); }

std::unique_ptr<USBKeyboard> USBKeyboard::Open(int index) {
    const i32 handle = hid::openKeyboard(index);
    return handle < 0 ? nullptr : std::make_unique<USBKeyboard>(handle);
}

void USBKeyboard::Update() {
    hid::KeyReport report;
    status = hid::readKeyboard(handle, report);
    hid::Translation translation;
    hid::translate(report, translation);

    events.clear();
    if (report.count > 0 || status != hid::Status::Ok)
        modifiers = 0;
    for (i32 i = report.count - 1; i >= 0; --i) {
        const hid::KeyReport::Entry& entry = report.entries[i];
        const i32 character = i < translation.count ? std::max(translation.characters[i], 0) : 0;
        modifiers |= entry.modifiers;
        events.push_back({entry.usage, u16(character), entry.modifiers, entry.change});
    }
}

}  // namespace corvanta
