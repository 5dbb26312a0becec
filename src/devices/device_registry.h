#pragma once

#include <map>

#include "core/text/string_ref.h"

namespace corvanta {

// The devices of one kind by their names. A later device replaces an earlier one of the same name, and the
// entry goes when either of the two does.
template <class Device, class Order = std::less<>>
class DeviceRegistry {
public:
    void Add(HString name, Device* device) { devices[name] = device; }
    void Remove(HString name) { devices.erase(name); }

    // Null when there is none.
    Device* Find(HString name) const { return at(devices.find(name)); }
    Device* First() const { return at(devices.begin()); }
    Device* Next(HString name) const { return at(devices.upper_bound(name)); }
    int Count() const { return int(devices.size()); }

private:
    using Devices = std::map<HString, Device*, Order>;
    Device* at(typename Devices::const_iterator place) const {
        return place == devices.end() ? nullptr : place->second;
    }

    Devices devices;
};

}  // namespace corvanta
