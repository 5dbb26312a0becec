#pragma once

#include <array>

#include "race/track_state.h"

namespace corvanta {

class AIDriver;

// Some of a race's drivers, in a certain order.
class DriverList {
public:
    void Add(AIDriver* driver) { drivers[count++] = driver; }

    // Insertion sort: it ends with any rule, even one that isn't a strict order.
    template <class Rule>
    void Sort(Rule goesBefore) {
        for (int sorted = 1; sorted < count; sorted++)
            for (int i = sorted; i > 0 && goesBefore(*drivers[i], *drivers[i - 1]); i--)
                std::swap(drivers[i], drivers[i - 1]);
    }

    int size() const { return count; }
    AIDriver& operator[](int i) const { return *drivers[i]; }
    AIDriver* const* begin() const { return drivers.data(); }
    AIDriver* const* end() const { return drivers.data() + count; }

private:
    std::array<AIDriver*, maxRaceCars> drivers;
    int count = 0;
};

}  // namespace corvanta
