#include "devices/pointer_device.h"

#include "devices/device_registry.h"

namespace corvanta {

static DeviceRegistry<PointerDevice>& pointers() {
    static DeviceRegistry<PointerDevice> all;
    return all;
}

PointerDevice::PointerDevice(StringRef deviceName) : name(deviceName) { pointers().Add(name.hash(), this); }
PointerDevice::~PointerDevice() { pointers().Remove(name.hash()); }

PointerDevice* PointerDevice::First() { return pointers().First(); }
PointerDevice* PointerDevice::Next(PointerDevice* current) { return pointers().Next(current->name.hash()); }

}  // namespace corvanta
