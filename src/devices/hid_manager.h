#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "devices/polled_device.h"
#include "platform/hid.h"

namespace corvanta {

class USBKeyboard;
class USBMouse;

// Slots for USB devices of one kind. A device that is plugged in takes the first free slot, one device a
// frame; one that is unplugged is deleted.
template <class Device>
class HIDDevices {
public:
    explicit HIDDevices(int count) : slots(size_t(count)) {}

    void Update() {
        if (const auto free = std::find(slots.begin(), slots.end(), nullptr); scanning && free != slots.end())
            *free = Device::Open(int(free - slots.begin()));
        for (std::unique_ptr<Device>& device : slots) {
            if (!device)
                continue;
            device->Update();
            if (device->status == platform::hid::Status::Removed)
                device.reset();
        }
        scanning = Device::MayBeWaiting();
    }

private:
    std::vector<std::unique_ptr<Device>> slots;
    bool scanning = true;
};

// USB keyboards and mice: makes a keyboard device or a pointer device for each and reads them.
class HIDManager : public PolledDevice {
public:
    HIDManager(int maxKeyboards, int maxMice);
    ~HIDManager() override;

    void Poll() override;
    String GetName() const override { return "HIDManager"; }

private:
    void applySettings();

    HIDDevices<USBMouse> mice;
    HIDDevices<USBKeyboard> keyboards;
    int layout = -1, repeatDelay = -1, repeatInterval = -1;  // as last applied
};

// How keyboards type.
extern int g_keyboardLayout;     // index of a keyboard layout table
extern int g_keyRepeatDelay;     // milliseconds until a held key repeats
extern int g_keyRepeatInterval;  // milliseconds from one repeat to the next

}  // namespace corvanta
