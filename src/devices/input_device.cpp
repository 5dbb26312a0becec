#include "devices/input_device.h"

#include <utility>

#include "devices/device_registry.h"

namespace corvanta {

int g_buttonRepeatPeriod = 20;
int g_buttonRepeatDelay = 0;

namespace {

struct BucketOrder {
    bool operator()(HString a, HString b) const {
        constexpr u32 buckets = 193;
        return std::pair(a.value % buckets, a.value) < std::pair(b.value % buckets, b.value);
    }
};

auto& registry() {
    static DeviceRegistry<InputDevice, BucketOrder> all;
    return all;
}

}  // namespace

InputDevice::InputDevice(StringRef kindName, StringRef identifier) : name(kindName), id(identifier) {
    registry().Add(id.hash(), this);
}

InputDevice::~InputDevice() { registry().Remove(id.hash()); }

InputDevice* InputDevice::Find(HString id) { return registry().Find(id); }
InputDevice* InputDevice::First() { return registry().First(); }
InputDevice* InputDevice::Next(InputDevice* device) { return registry().Next(device->id.hash()); }
int InputDevice::Count() { return registry().Count(); }

void InputDevice::setButtons(u32 held) {
    previousButtons = buttons;
    buttons = held;
    if (buttons != previousButtons)
        repeatCounter = -g_buttonRepeatDelay;
    else if (++repeatCounter >= g_buttonRepeatPeriod)
        repeatCounter = 0;
}

}  // namespace corvanta
