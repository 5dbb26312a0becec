#pragma once

#include "core/text/string.h"

namespace corvanta {

// A mouse, found in the order of the names' hashes.
class PointerDevice {
public:
    explicit PointerDevice(StringRef deviceName);
    virtual ~PointerDevice();
    PointerDevice(const PointerDevice&) = delete;
    PointerDevice& operator=(const PointerDevice&) = delete;

    static PointerDevice* First();  // null when there is none
    static PointerDevice* Next(PointerDevice* current);

    const String name;              // such as "USB (2)"
    u8 buttons = 0;                 // held now: bit 0 left, 1 right, 2 middle
    u8 previousButtons = 0;         // at the poll before
    i32 dx = 0, dy = 0, wheel = 0;  // moved since the poll before
};

}  // namespace corvanta
