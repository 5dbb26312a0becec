#pragma once

#include <vector>

#include "core/text/string.h"
#include "platform/hid.h"

namespace corvanta {

struct KeyEvent {
    u16 code;       // USB code of the key
    u16 character;  // Latin-1; 0 when the key gives none
    u16 modifiers;  // held then: bits of platform::hid::Modifier
    platform::hid::KeyChange kind;
};

// A keyboard, found in the order of the names' hashes. It holds the events of its last poll.
class KeyboardDevice {
public:
    explicit KeyboardDevice(StringRef deviceName);
    virtual ~KeyboardDevice();
    KeyboardDevice(const KeyboardDevice&) = delete;
    KeyboardDevice& operator=(const KeyboardDevice&) = delete;

    static KeyboardDevice* First();  // null when there is none
    static KeyboardDevice* Next(KeyboardDevice* current);

    bool PopEvent(KeyEvent& event);  // false when there is none

    const String name;  // such as "USB (1)"
    u16 modifiers = 0;  // held at the last poll

protected:
    std::vector<KeyEvent> events;  // in reverse order: the next event is the last one
};

}  // namespace corvanta
