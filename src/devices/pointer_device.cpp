#include "devices/pointer_device.h"

#include "devices/device_registry.h"

namespace corvanta {

static DeviceRegistry<PointerDevice>& registry() {
    static DeviceRegistry<PointerDevice> all;
    return all;
}

PointerDevice::PointerDevice(StringRef deviceName) : name(deviceName) { registry().Add(name.hash(), this); }
PointerDevice::~PointerDevice() { registry().Remove(name.hash()); }

PointerDevice* PointerDevice::First() { return registry().First(); }
PointerDevice* PointerDevice::Next(PointerDevice* current) { return registry().Next(current->name.hash()); }

}  // namespace corvanta
