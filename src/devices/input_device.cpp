#include "devices/input_device.h"

#include <map>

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
using Registry = std::map<HString, InputDevice*, BucketOrder>;

Registry& registry() {
    static Registry all;
    return all;
}

InputDevice* deviceAt(Registry::iterator at) { return at == registry().end() ? nullptr : at->second; }

}  // namespace

InputDevice::InputDevice(StringRef kindName, StringRef identifier) : name(kindName), id(identifier) {
    registry()[id.hash()] = this;
}

InputDevice::~InputDevice() { registry().erase(id.hash()); }

InputDevice* InputDevice::Find(HString id) { return deviceAt(registry().find(id)); }
InputDevice* InputDevice::First() { return deviceAt(registry().begin()); }
InputDevice* InputDevice::Next(InputDevice* device) {
    return deviceAt(registry().upper_bound(device->id.hash()));
}
int InputDevice::Count() { return int(registry().size()); }

void InputDevice::setButtons(u32 held) {
    previousButtons = buttons;
    buttons = held;
    if (buttons != previousButtons)
        repeatCounter = -g_buttonRepeatDelay;
    else if (++repeatCounter >= g_buttonRepeatPeriod)
        repeatCounter = 0;
}

}  // namespace corvanta
