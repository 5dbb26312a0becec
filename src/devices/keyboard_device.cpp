#include "devices/keyboard_device.h"

#include "devices/device_registry.h"

namespace corvanta {

static DeviceRegistry<KeyboardDevice>& registry() {
    static DeviceRegistry<KeyboardDevice> all;
    return all;
}

KeyboardDevice::KeyboardDevice(StringRef deviceName) : name(deviceName) { registry().Add(name.hash(), this); }
KeyboardDevice::~KeyboardDevice() { registry().Remove(name.hash()); }

KeyboardDevice* KeyboardDevice::First() { return registry().First(); }
KeyboardDevice* KeyboardDevice::Next(KeyboardDevice* current) {
    return registry().Next(current->name.hash());
}

bool KeyboardDevice::PopEvent(KeyEvent& event) {
    if (events.empty())
        return false;
    event = events.back();
    events.pop_back();
    return true;
}

}  // namespace corvanta
