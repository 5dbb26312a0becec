#include "devices/keyboard_device.h"

#include "devices/device_registry.h"

namespace corvanta {

static DeviceRegistry<KeyboardDevice>& keyboards() {
    static DeviceRegistry<KeyboardDevice> all;
    return all;
}

KeyboardDevice::KeyboardDevice(StringRef deviceName) : name(deviceName) {
    keyboards().Add(name.hash(), this);
}
KeyboardDevice::~KeyboardDevice() { keyboards().Remove(name.hash()); }

KeyboardDevice* KeyboardDevice::First() { return keyboards().First(); }
KeyboardDevice* KeyboardDevice::Next(KeyboardDevice* current) {
    return keyboards().Next(current->name.hash());
}

bool KeyboardDevice::PopEvent(KeyEvent& event) {
    if (events.empty())
        return false;
    event = events.back();
    events.pop_back();
    return true;
}

}  // namespace corvanta
