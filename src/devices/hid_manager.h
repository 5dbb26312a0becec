#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "devices/polled_device.h"

namespace corvanta {

class USBKeyboard;
class USBMouse;

// Places for USB devices of one kind. A plugged one takes the first free place, one a frame, and a pulled one
// goes.
template <class Device>
class HIDDevices {
public:
    explicit HIDDevices(int count) : places(size_t(count)) {}

    void Update() {
        if (const auto free = std::find(places.begin(), places.end(), nullptr); free != places.end())
            *free = Device::Open(int(free - places.begin()));
        for (std::unique_ptr<Device>& device : places)
            if (device && !device->Update())
                device.reset();
    }

private:
    std::vector<std::unique_ptr<Device>> places;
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
    int layout = -1, repeatDelay = -1, repeatInterval = -1;  // as they were applied last
};

// How keyboards type.
extern int g_keyboardLayout;     // of the keyboard layout tables
extern int g_keyRepeatDelay;     // milliseconds until a held key repeats
extern int g_keyRepeatInterval;  // milliseconds from one repeat to the next

}  // namespace corvanta
