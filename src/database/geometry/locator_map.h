#pragma once

#include <map>

#include "core/maths/vector.h"
#include "core/text/string.h"

namespace corvanta {

// Named places on a model: where lights, wheels and people belong.
class LocatorMap {
public:
    // Reads a ".loc" file; without one the map is empty. False when it is damaged.
    bool Load(StringRef path);

    int Count() const { return int(places.size()); }
    v4f Find(HString name) const;             // (0, 0, 0, 1) when there is none
    bool Find(HString name, v4f& out) const;  // false leaves `out` unchanged

private:
    std::map<HString, v4f> places;
};

}  // namespace corvanta
