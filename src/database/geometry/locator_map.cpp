#include "database/geometry/locator_map.h"

#include "core/text/strings.h"

namespace corvanta {

bool LocatorMap::Load(StringRef path) {
    Strings lines(path, true);
    Strings locators = getElement(lines, "locators"), locator, attributes;
    while (extractElement(locators, "loc", locator, attributes)) {
        const String text = locator.concat();
        const int bar = text.findChar('|');
        if (bar < 0)
            return false;
        Strings place = split(text.slice(bar + 1, text.length), '|');
        places[text.slice(0, bar).hash()] = place.empty() ? v4f{} : ParseVector(place[0], {});
    }
    return true;
}

v4f LocatorMap::Find(HString name) const {
    v4f place{0, 0, 0, 1};
    Find(name, place);
    return place;
}

bool LocatorMap::Find(HString name, v4f& out) const {
    const auto found = places.find(name);
    if (found == places.end())
        return false;
    out = found->second;
    return true;
}

}  // namespace corvanta
