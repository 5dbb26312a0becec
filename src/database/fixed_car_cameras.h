#pragma once

#include "core/string.h"

namespace corvanta {

// The on-board cameras of a car. Their files are not read yet.
class FixedCarCameras {
public:
    static FixedCarCameras& instance() {  // shared by all teams without their own
        static FixedCarCameras shared;
        return shared;
    }
    void Load(StringRef /*file*/) {}
};

}  // namespace corvanta
