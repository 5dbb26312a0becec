#pragma once

#include "platform/types.h"

namespace corvanta {

// What the mode's rules let happen to a car.
struct CarRules {
    bool fuelUsage = true, engineHeating = true;
    bool tyreWear = true, tyreHeating = true;
    bool brakeWear = true, brakeHeating = true;
    bool launchControl = false;
};

}  // namespace corvanta
